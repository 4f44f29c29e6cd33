import type { Page } from '@playwright/test'
import type { AppleTransaction, PhoneShell } from '@/platform/native/shell'

type Shell = Partial<PhoneShell>

/** A phone whose user agrees to everything. It runs in the page, where nothing else of this file exists. */
function createShell(): Shell {
  const KEY = 'platform:phoneTransactions'
  const unfinished = (): AppleTransaction[] => JSON.parse(localStorage.getItem(KEY) ?? '[]')
  const keep = (transactions: AppleTransaction[]) => localStorage.setItem(KEY, JSON.stringify(transactions))
  return {
    leaveApp: () => {},
    onLink: listener => addEventListener('phone-link', event => listener((event as CustomEvent<string>).detail)),
    openOutside: async () => {},
    // The page has to be of the app's own address, or the shell could run nothing in it.
    webView(address, { onLoad, onMessage }) {
      const element = document.createElement('iframe')
      element.src = address
      const view = () => element.contentWindow as Window & { eval: (script: string) => unknown }
      element.onload = () => onLoad(view().location.href)
      addEventListener('message', ({ source, data }) => source === element.contentWindow && onMessage(data))
      return { element, run: script => void view().eval(script), reload: () => view().location.reload() }
    },
    signIn: {
      isInstalled: async () => true,
      wechat: async () => ({ code: `phone.${Date.now()}` }),
      apple: async () => ({ appleInfo: { user: 'phone', identityToken: `phone.${Date.now()}` } }),
    },
    payments: {
      payWithWechat: async ({ prepayid }) => fetch(`/sandbox/payment-services/wechat/${prepayid}`, { method: 'POST' }),
      channels: async () => [
        {
          id: 'appleiap',
          requestProduct: async () => {},
          async buy({ productid, username }) {
            const transactionIdentifier = String(Date.now())
            const bought = { transactionIdentifier, receipt: `${productid}/${transactionIdentifier}`, productid, username }
            keep([...unfinished(), bought])
            return bought
          },
          unfinishedTransactions: async () => unfinished(),
          finishTransaction: async ({ transactionIdentifier: id }) =>
            keep(unfinished().filter(({ transactionIdentifier }) => transactionIdentifier !== id)),
        },
      ],
    },
  }
}

/** Runs the app in a phone's shell. `change` says how this phone differs; it runs in the page, too. */
export const usePhone = (page: Page, change: (shell: Shell) => void = () => {}): Promise<unknown> =>
  page.addInitScript({ content: `globalThis.phoneShell = (${createShell})();(${change})(globalThis.phoneShell)` })

/** For `usePhone`: the user pays, and the app is closed before it hears of that. */
export function neverTellOfPurchases({ payments }: Shell): void {
  const { channels } = payments!
  payments!.channels = async () =>
    (await channels()).map(channel => ({ ...channel, buy: purchase => channel.buy(purchase).then(() => new Promise(() => {})) }))
}

export const unfinishedPurchases = (page: Page): Promise<AppleTransaction[]> =>
  page.evaluate(() => JSON.parse(localStorage.getItem('platform:phoneTransactions') ?? '[]'))

/** The user opens a link into the app elsewhere while the app runs. */
export const openLinkElsewhere = (page: Page, address: string): Promise<unknown> =>
  page.evaluate(detail => dispatchEvent(new CustomEvent('phone-link', { detail })), address)

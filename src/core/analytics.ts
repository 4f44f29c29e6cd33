/** Client events of the sign-in funnel and the app's use. */
export const analyticsTracker = {
  init(): void {},
  track(_name: string, _properties: Record<string, unknown> = {}, _pagePath?: string): void {},
  async flush(): Promise<void> {},
}

import { reactive } from 'vue'

/** Consent to the app's own agreements, which every form that opens an account asks for; `AgreementLine` shows it. */
export interface AgreementConsent {
  agreed: boolean
  /** The user is being asked in a dialog. Agreeing there only ticks the box; they then press the button again. */
  asking: boolean
  /** True for a user who has agreed; anyone else is asked. */
  ensureAgreementConsent: () => boolean
}

export function useAgreementConsent(): AgreementConsent {
  const consent: AgreementConsent = reactive({
    agreed: false,
    asking: false,
    ensureAgreementConsent() {
      consent.asking = !consent.agreed
      return consent.agreed
    },
  })
  return consent
}

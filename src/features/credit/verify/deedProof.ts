/** What proves a deed of a company. */
export interface DeedProofEntry {
  id?: string | number
  title: string
  year?: string
  /** At most three. */
  proofFiles: string[]
  proofLinks: string[]
  saved?: boolean
  skipped?: boolean
}

/** Where the proof of a deed stands. */
export interface DeedProofStatusRow {
  label: string
  value: string
  tone: 'success' | 'warn'
}

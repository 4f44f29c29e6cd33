const PROGRAMS = {
  pdf: () => import('@/preview/pdf.ts?script'),
  word: () => import('@/preview/word.ts?script'),
  excel: () => import('@/preview/excel.ts?script'),
  pptx: () => import('@/preview/pptx.ts?script'),
  txt: () => import('@/preview/txt.ts?script'),
}

export type DocumentKind = keyof typeof PROGRAMS

/** The program that draws this kind of document, as a text: it runs in a frame of its own. */
export const loadProgram = async (kind: DocumentKind): Promise<string> => (await PROGRAMS[kind]()).default

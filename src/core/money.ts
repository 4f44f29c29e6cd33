import { numberOf } from './answer'

// Prices are whole fen and gold beans whole hundredths everywhere but on the screen; a bean costs a yuan.

/** 990 fen are "9.9", 1000 are "10". */
export const yuanText = (fen: unknown): string => String(Math.round(numberOf(fen)) / 100)

/** 250 hundredths of a bean are "2.50"; what is not known is "--". */
export const beanText = (hundredths: number | undefined): string =>
  hundredths === undefined ? '--' : (hundredths / 100).toFixed(2)

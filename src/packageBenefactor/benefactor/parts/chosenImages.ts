/** The key of the pictures that were chosen before the form of a free post opens; the form uses them up. */
export const CHOSEN_IMAGES_KEY = 'freeReleaseSelectedImages'

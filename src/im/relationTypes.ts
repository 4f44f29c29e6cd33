/** How two people who are no friends met, as the server keeps it. */
export const RELATION_TYPES = Object.freeze({ RECRUITMENT: 1, BUSINESS_ITEM: 2, STRANGER: 3 })

/** Pay, sales and closeout. */

export const moneyRoom = [] as const;

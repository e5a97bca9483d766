import type { Page } from '@playwright/test';

/** Checks in a member by their code, on the door panel of the control room. Its form must be open. */
export const checkIn = async (page: Page, code: string): Promise<void> => {
  await page.getByLabel('Seven-digit code or QR value').fill(code);
  await page.getByLabel('Admission type').selectOption('Cash');
  await page.getByLabel('Admission verification').fill('Paid at the table');
  await page.getByRole('button', { name: 'Record check-in' }).click();
};

import type { Page } from '@playwright/test';

/** Records a member's code in the control room's door panel, whose form is unfolded. */
export const checkIn = async (page: Page, code: string): Promise<void> => {
  await page.getByLabel('Seven-digit code or QR value').fill(code);
  await page.getByLabel('Admission type').selectOption('Cash');
  await page.getByLabel('Admission verification').fill('Paid at the table');
  await page.getByRole('button', { name: 'Record check-in' }).click();
};

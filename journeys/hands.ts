/** Actions that many journeys share. */
import type { Browser, Locator, Page } from '@playwright/test';
import type { Town } from './town.ts';

type Within = Pick<Page | Locator, 'getByRole' | 'locator'>;

/** Pages of Crew HQ may still move a little after a jump, and a press would miss. */
const pressAtRest = async (control: Locator): Promise<void> => {
  await control.click({ trial: true });
  await control.click();
};

export const press = (within: Within, name: string | RegExp) =>
  pressAtRest(within.getByRole('button', { name, exact: true }));

export const follow = (within: Within, name: string) => pressAtRest(within.getByRole('link', { name, exact: true }));

export const unfold = (within: Within, title: string) => pressAtRest(within.locator('summary', { hasText: title }));

/** Another person, with a browser of their own. */
export const second = async (browser: Browser, town: Town, username: string, hash: string): Promise<Page> => {
  const page = await (await browser.newContext()).newPage();
  await town.enter(page, username, hash);
  return page;
};

export const inDays = (days: number): string => new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10);

/** Works for every list, including those that can be searched and hide their `select`. */
export const choose = async (page: Page, name: string, text: string): Promise<void> => {
  const list = page.locator(`select[name=${name}]`);
  const value = await list.locator('option', { hasText: text }).first().getAttribute('value');
  await list.selectOption(value, { force: true });
};

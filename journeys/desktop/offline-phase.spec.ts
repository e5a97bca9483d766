/*
 * Writes into one phase field online, offline, after a reload and online again, and checks each
 * time that the field keeps the newest words. The write helper fills the field, leaves it and
 * waits for the saved notice before comparing. At the end the guide is read from the server.
 */
import { expect, test } from '../town.ts';

test.use({ desktop: true });

test('a phase is written on through a tunnel and a restart, and no word jumps back', async ({ page, town }) => {
  await town.enter(page, 'ines.k', '#/production/rust-carnival/final');
  const crew = page.getByRole('textbox', { name: /^Crew and responsibilities/ });
  const write = async (words: string) => {
    await crew.fill(words);
    await crew.blur();
    await expect(page.locator('.guide-draft-state')).toHaveText('Saved to Rust Carnival');
    await expect(crew).toHaveValue(words);
  };
  const wrapper = page.getByRole('complementary', { name: 'Desktop wrapper' });

  await write('Sound: Kit');
  await wrapper.getByRole('button', { name: 'Go offline' }).click();
  await write('Sound: Kit. Door: Lena');
  await page.reload();
  await expect(crew).toHaveValue('Sound: Kit. Door: Lena');
  await write('Sound: Kit. Door: Lena and Tomas');
  await wrapper.getByRole('button', { name: 'Go online' }).click();
  // Two offline writes, before and after the reload, count as one synced entry.
  await expect(wrapper.getByRole('status')).toHaveText('Online · 1 synced');
  await expect(page.locator('[data-live-status]')).toHaveText('Live', { timeout: 15_000 });
  await write('Sound: Kit. Door: Lena and Tomas. Bar: Bea');
  const saved = await page.request.get('/api/community/workspace/shows/rust-carnival/guide');
  expect(await saved.text()).toContain('Door: Lena and Tomas. Bar: Bea');
});

/*
 * Plays members of the community in a browser: writing and removing a post, finding photos and
 * bands, reporting a post, and reading the feed. Each test signs somebody in through town.enter
 * with a start route, then acts through what the page shows. Some tests disturb the page on
 * purpose, by changing data through elsewhere, cutting the network or dropping an answer, and
 * check that it recovers. Within a test the steps build on each other, so their order matters.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../town.ts';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** Sends a request as the member of this page, but from another browser window. */
const elsewhere = async (page: Page, method: string, route: string, data?: object) => {
  // page.request shares its cookies with the page, so this session and its token belong to the
  // member who is signed in there. The token has to be read before the change is sent, as it goes
  // along in the header.
  const { csrf } = await (await page.request.get('/api/community/session')).json();
  const headers = { 'X-CSRF-Token': csrf };
  const answer = await page.request.fetch(`/api/community${route}`, { method, headers, ...(data && { data }) });
  expect(answer.ok()).toBe(true);
  return answer.json();
};

test('a photographer drafts a post, follows changed credits, publishes, edits and removes it', async ({
  page,
  town,
}) => {
  await town.enter(page, 'mara.voss', '#/feed');
  await button(page, 'Post an update').click();
  await page.getByRole('button', { name: /^normal post/ }).click();
  const words = page.getByRole('textbox', { name: 'Your update' });
  await words.pressSequentially('Contact sheets on Friday.');
  await page.getByLabel('Photo / optional').setInputFiles('site/public/assets/thumb-moths.webp');
  await button(page, 'Save private draft').click();
  await expect(page.getByText('Private draft saved · not published')).toBeVisible();
  const media = `/media-library/${await page.locator('[name="mediaId"]').inputValue()}`;
  const held = await elsewhere(page, 'GET', media);
  // The whole item goes back with the revision just read, and the credits alone are replaced. The
  // open draft was made with the older photo details, so the first publish below stops and offers
  // to reload them.
  await elsewhere(page, 'PUT', media, { revision: held.revision, fields: { ...held, credits: { bandId: 'marrow' } } });

  await button(page, 'Preview post').click();
  await button(page, 'Publish post').click();
  await button(page, 'Reload photo details · keep post text').click();
  await expect(words).toHaveText('Contact sheets on Friday.');
  await button(page, 'Preview post').click();
  await expect(page.locator('[data-preview-card] .post-credit')).toHaveText('Marrow');
  await button(page, 'Publish post').click();
  await expect(page).toHaveURL(/#\/post\//);
  await expect(page.locator('#toast')).toHaveText(/Post published\./);
  const post = page.locator('.post-page');
  // An image that failed to load has a naturalWidth of 0, so being in the page is not enough here.
  await expect(post.getByRole('img', { name: 'Community post photo' })).not.toHaveJSProperty('naturalWidth', 0);

  await button(page, 'edit').click();
  await words.pressSequentially('Moved: ');
  // The handler must be in place before Escape brings up the question. Dismissing it keeps the
  // edit open, which the preview after it needs.
  page.once('dialog', (question) => question.dismiss());
  await page.keyboard.press('Escape');
  await button(page, 'Preview post').click();
  await button(page, 'Publish post').click();
  await post.getByText('Edited · change history').click();
  await expect(post.getByRole('listitem')).toHaveText(/ · text$/);

  await button(page, 'remove').click();
  await button(page, 'remove post').click();
  await expect(page).toHaveURL(/#\/me$/);
  await expect(page.locator('.profile-posts')).toContainText('Prints from last weekend');
  await page.goBack();
  await expect(page.getByText('This item is no longer available')).toBeVisible();
});

test('on a phone, photos hang close together in two columns', async ({ page, town }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await town.enter(page, 'juno.park', '#/search?kind=photo');
  const photos = page.locator('.packed-grid > .search-photo');
  await expect(photos).toHaveCount(24);
  // With two columns the third card hangs under the first, so the second is skipped. If the first
  // ends at 300 and the third starts at 312, the gap is 12 and passes; 16 would fail. evaluateAll
  // does not wait for cards, so the count has to be checked before.
  const [first, , third] = await photos.evaluateAll((cards) => cards.map((card) => card.getBoundingClientRect()));
  expect((third?.top ?? 0) - (first?.bottom ?? 0)).toBeLessThan(16);
});

test('a fan is offered bands while typing, and is told when nothing is found', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/search?kind=photo');
  const field = page.getByLabel('Search the community');
  await field.fill('zzzz');
  await button(page, 'Find').click();
  await expect(page.getByText('No matching search results')).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Nothing found' })).toBeVisible();
  await page.getByText('Recent searches', { exact: true }).click();
  await expect(page.locator('[data-search-history] a').first()).toHaveText('zzzz');

  // The line is cut before typing, so the request for suggestions fails. The retry then works for
  // the text already in the field, without typing it again.
  await page.context().setOffline(true);
  await field.fill('ve');
  await expect(page.getByText('Suggestions are unavailable.')).toBeVisible();
  await page.context().setOffline(false);
  await button(page, 'Retry suggestions').click();
  await expect(page.locator('[data-search-suggestions] h2').first()).toHaveText('Bands');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL(/#\/band\/velvet-hinge$/);
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Velvet Hinge');
});

test('a fan reports a post; the retry after a lost answer makes no second report', async ({ page, town }) => {
  await town.enter(page, 'juno.park', '#/post/post-resale');
  await button(page, 'report post').click();
  await page.getByLabel('Reason').fill('That show is free.');
  let first = '';
  // The server gets the report and its receipt is noted, but the page sees a failed request. The
  // route serves one request, so the second press reaches the server undisturbed and has to come
  // back with the same receipt.
  await page.route(
    '**/reports',
    async (route) => {
      first = (await (await route.fetch()).json()).id;
      await route.abort();
    },
    { times: 1 },
  );
  await button(page, 'Send private report').click();
  await expect(page.locator('[data-publish-error]')).not.toBeEmpty();
  await button(page, 'Send private report').click();
  await expect(page.getByRole('heading', { name: 'Report received' })).toBeVisible();
  await expect(page.getByText(`Receipt: ${first}`)).toBeVisible();
  await page.getByRole('link', { name: 'View your private submissions' }).click();
  await expect(page.getByRole('main').getByText('Reported post: other')).toHaveCount(1);

  await town.enter(page, 'sol', '#/admin/moderation?q=Reported+post+other');
  await page.getByRole('link', { name: 'Identify target' }).click();
  await expect(page).toHaveURL(new RegExp(first));
  await expect(page.getByRole('button', { name: /Two tickets for Sunday/ })).toBeVisible();
});

test('a fan reads what they follow, hides an update and takes that back, and drags the suggestions', async ({
  page,
  town,
}) => {
  await town.enter(page, 'juno.park', '#/feed');
  const badge = page.locator('#community-nav [data-feed-unread]');
  await expect(badge).toBeVisible();
  await button(page, 'Following').first().click();
  await expect(badge).toBeHidden();
  const card = page.locator('[data-motion-card="post:post-9"]');
  await card.getByText('Update options').click();
  await card.getByRole('button', { name: 'Hide this update' }).click();
  await expect(card).toHaveCount(0);
  await expect(button(page, 'Undo hide')).toBeInViewport();
  await page.keyboard.press('Enter');
  await expect(card).toBeVisible();

  await page.getByText('Optional follows').click();
  const rail = page.locator('[data-starter-rail]');
  // Hovering scrolls the link into view and puts the pointer at its centre, so the box is measured
  // after that. With x 100, width 80 and by 60 the pointer goes from 140 to 80, a pull to the
  // left.
  const drag = async (by: number) => {
    await rail.getByRole('link').nth(1).hover();
    const { x = 0, y = 0, width = 0, height = 0 } = (await rail.getByRole('link').nth(1).boundingBox()) ?? {};
    await page.mouse.down();
    await page.mouse.move(x + width / 2 - by, y + height / 2, { steps: 2 });
    await page.mouse.up();
  };
  // The press starts on a link both times. A pull of 60 pixels scrolls the row and must not follow
  // the link, while 4 pixels still count as a click.
  await drag(60);
  await expect(button(page, 'Scroll suggestions left')).toBeEnabled();
  await expect(page).toHaveURL(/#\/feed$/);
  await drag(4);
  await expect(page).toHaveURL(/#\/profile\//);
});

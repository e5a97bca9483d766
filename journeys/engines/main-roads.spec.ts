/** The main tasks of each kind of member, done in WebKit by pressing and typing. */
import { inDays } from '../hands.ts';
import { test } from './webkit.ts';

// `press` and `write` need the whole name of a control, apart from extra spaces, while `sees`
// accepts its words anywhere in the visible text.
test('a visitor finds a show on the front page', async ({ webkit }) => {
  await webkit.open('/');
  await webkit.write('Find a show', 'atlas');
  await webkit.press('Details for Bad Atlas Gets Lost');
  // While a modal dialog is open, `named` searches only inside it, so a link of the same name
  // behind it is not pressed.
  await webkit.press('Show page');
  await webkit.sees('Bad Atlas Gets Lost');
});

test('a member keeps a show and opens a sticker', async ({ webkit }) => {
  await webkit.enter('juno.park');
  await webkit.write('Find a show, band or venue', 'counterclockwise');
  // The search has to narrow the list to one show before anything is saved.
  await webkit.sees('1 matching show');
  await webkit.press('Save show: Counterclockwise');
  await webkit.sees('Show saved privately.');

  await webkit.press('Sticker Book');
  await webkit.press('10 ready to open');
  await webkit.press('Open sealed sticker');
  await webkit.press('File in Shows');
  await webkit.sees('Filed in Shows.');
});

test('a band changes its page', async ({ webkit }) => {
  await webkit.enter('marisol', '#/band-edit/velvet-hinge');
  // `write` only waits until the field can be used, so the draft's connection is awaited
  // separately before typing.
  await webkit.sees('Shared draft connected.');
  await webkit.write('Band name', 'Velvet Hinges');
  await webkit.press('Publish page');
  await webkit.sees('Contact booking');
  // `innerText` leaves out what is typed in a field, so the new name has to stand in the page
  // itself.
  await webkit.sees('Velvet Hinges');
});

test('a promoter drafts a show', async ({ webkit }) => {
  // `inDays` gives a UTC date such as 2030-05-01, so the address names a day 200 days ahead
  // whenever this runs.
  await webkit.enter('rafa.d', `#/work/new-show/${inDays(200)}`);
  await webkit.write('Show name', 'Lint Social');
  await webkit.press('Create show draft');
  await webkit.write('Doors', '7 pm');
  await webkit.press('Save Show Sheet');
  await webkit.sees('Show Sheet saved.');
});

test('crew admit a guest at the door', async ({ webkit }) => {
  await webkit.enter('tomas.r', '#/show-day/low-tide-signal');
  await webkit.press('Admit guest: Wen Takeda');
  await webkit.sees('Door activity synced.');
});

test('staff let somebody in', async ({ webkit }) => {
  await webkit.enter('sol', '#/admin/account-approvals?q=priya');
  await webkit.press('Review request');
  // The field is found by its label, and then the option whose text is exactly `Approve` is
  // clicked.
  await webkit.choose('Decision / required', 'Approve');
  await webkit.write('Private decision basis / required', 'Known from the merch table.');
  await webkit.write('Explanation and next step visible to the member / required', 'Welcome.');
  await webkit.press('Preview exact decision');
  await webkit.press('Confirm approve');
  await webkit.sees('Decision recorded for the exact preview.');
});

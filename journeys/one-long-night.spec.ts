/**
 * One show goes through every room, from booking to settlement. Everything is done on the pages; only the clock is
 * moved.
 */
import type { Locator } from '@playwright/test';
import sharp from 'sharp';
import { follow, inDays, press, second, unfold } from './hands.ts';
import { expect, test } from './town.ts';

// The steps form one chain. They share the show, the `page` and the helpers below, and each builds
// on records that earlier ones saved, so a step can't be run or moved by itself.
test('one show’s whole life', async ({ page, town, browser }) => {
  test.setTimeout(480_000);
  // The show is on day 60, and the other dates are set around it: the offer runs out on day 10,
  // the flyer is due on days 3 and 6, money is counted on day 61 and the artist's payment is due
  // by day 70. The value must be a bare date, since a time such as `T19:30` is added to it later.
  const night = inDays(60);
  const main = page.locator('main');
  const dialog = page.getByRole('dialog');
  // Stays empty until the first step reads it from the address of the new draft. An address with
  // `<id>` in it makes no sense before that.
  let id = '';

  /** Signs somebody in and opens a page. `<id>` in the address stands for the show. */
  const as = async (username: string, hash: string) => {
    // The same `page` passes from one person to the next. Where two people must be present at
    // once, the steps open another session with `second`. Only the first `<id>` in an address is
    // replaced.
    await town.enter(page, username, hash.replace('<id>', id));
  };
  // Keeps whoever is signed in. If the tab is already at `/community/`, only the part after `#`
  // changes, and the browser does not load the document again, so messages from before may still
  // be there.
  const go = (hash: string) => page.goto(`/community/${hash.replace('<id>', id)}`);
  // A string matches any part of a text and ignores case. That is why short messages are given as
  // patterns with `^` and `$`: `/^Saved\.$/` does not accept a longer sentence that merely
  // contains the word.
  const sees = (words: string | RegExp) =>
    expect(page.getByText(words).filter({ visible: true }).first()).toBeVisible();
  // Fields are filled one after another in the order they are written. Labels match in part, and
  // the first visible match is taken, so a label must be distinct enough to reach its field first.
  const fillIn = async (fields: Record<string, string>) => {
    for (const [label, value] of Object.entries(fields))
      await page.getByLabel(label).filter({ visible: true }).first().fill(value);
  };
  // For native select elements, by the visible words of the option. `exact` counts for string
  // names only; Playwright ignores it when the name is a pattern, as with `/^Guest list/` below.
  const choose = (name: string | RegExp, option: string) =>
    page.getByRole('combobox', { name, exact: true }).selectOption({ label: option });
  // For comboboxes that search as one types: the words narrow the list, and the first option that
  // contains them is clicked. `choose` can't do this, because `selectOption` needs a real select
  // element.
  const pick = async (name: string | RegExp, words: string) => {
    await page.getByRole('combobox', { name }).fill(words);
    await page.getByRole('option', { name: words }).first().click();
  };
  // There is no `.first()` here, so Playwright fails if two visible fields fit the label. A
  // consent is therefore never ticked in the wrong place.
  const tick = (label: string | RegExp) => page.getByLabel(label).filter({ visible: true }).check();
  const setClock = (at: string) => page.request.post('/preview/clock', { form: { at } });

  await test.step('a promoter drafts it, and staff approve its date', async () => {
    await as('rafa.d', '#/work/new-show');
    await fillIn({ 'Show name': 'One Long Night', 'Show date': night });
    await press(page, 'Create show draft');
    // This waits until the draft has its own address. `page.url()` below does not wait, and would
    // still give the address of the empty form.
    await expect(page).toHaveURL(/#\/work\/show\/[\w-]+\/sheet$/);
    // The id is the last part but one: `…#/work/show/abc/sheet` splits into parts that end in
    // `show`, `abc`, `sheet`, and `at(-2)` gives `abc`.
    id = page.url().split('/').at(-2) ?? '';
    await expect(main.getByText('Private', { exact: true }).first()).toBeVisible();
    await pick(/^Venue/, 'Paper Moon');
    await fillIn({ Doors: '7 pm', 'Music start': '8 pm' });
    await press(page, 'Save Show Sheet');
    await sees('Show Sheet saved.');
    await press(page, 'Request date approval');
    await sees('Date approval requested.');

    // Before the show is public, a member gets the same answer as for a show that is gone. The
    // same address opens for her once the ticket link is saved.
    await as('juno.park', '#/event/<id>');
    await sees('This show is no longer available.');

    await as('ines.k', '#/work/board');
    await page.getByRole('heading', { name: 'Today' }).click();
    const card = page.locator('.work-focus-card', { hasText: 'One Long Night' });
    await card.locator('summary').click();
    await press(card, 'Approve date');
    await sees(/^Saved\.$/);
    // The approval was given by somebody else on another page, so the promoter's own proposal page
    // is read to see that it arrived there.
    await as('rafa.d', '#/production/<id>/proposal');
    await expect(page.locator('[data-phase-date-request]')).toHaveText('Date request Approved');
  });

  await test.step('the room is held', async () => {
    await go('#/work/booking/<id>');
    const asking = page.getByRole('complementary', { name: 'Venue hold actions' });
    await unfold(asking, 'Request a venue date');
    await pick(/^Venue \/ actual room/, 'Paper Moon');
    await press(asking, 'Save venue request');
    await sees('Waiting for K.X. Booking');
    await as('sol', '#/work/booking/<id>');
    await unfold(page, 'Edit this request');
    const hold = page.locator('.record-row', { has: page.getByRole('heading', { name: 'Paper Moon' }) });
    await hold.locator('[name=status]').selectOption('Confirmed');
    await hold.getByLabel('Hold notes / confirmation').fill('They wrote: it is yours.');
    await press(hold, 'Save hold');
    await sees('Venue confirmed');
    await as('rafa.d', '#/operations/<id>/booking');
    // The section's text runs over several lines, so the pattern needs the `s` flag to let `.*`
    // cross them. An outer section comes before those inside it, which is why the last match is
    // taken.
    await expect(page.locator('section', { hasText: 'Date and venue holds' }).last()).toContainText(
      /Paper Moon.*confirmed/is,
    );
  });

  await test.step('two bands are booked, one by an exact offer', async () => {
    // `isVisible` answers at once and does not wait. The list is unfolded only when its checkboxes
    // are not showing yet.
    if (!(await page.getByRole('checkbox', { name: /^Velvet Hinge/ }).isVisible()))
      await unfold(page, 'Choose roster artists');
    for (const band of [/^Velvet Hinge/, /^Marrow/]) await page.getByRole('checkbox', { name: band }).first().check();
    // Marrow is simply marked as confirmed. Velvet Hinge keeps its status here and goes the long
    // way: an offer is written, approved, sent and accepted.
    await page.locator('.lineup-row', { hasText: 'Marrow' }).locator('[name=status]').selectOption('confirmed');
    await press(page, 'Save selected artists');
    await sees('2 artists added to One Long Night.');

    await go('#/work/booking/<id>?panel=offers');
    await follow(page.locator('.record-row', { hasText: 'Velvet Hinge' }).first(), 'Open exact offer');
    await choose('Pay basis', 'Guarantee');
    await fillIn({ 'Guarantee / USD': '200', 'show-zone date': inDays(10), 'show-zone time': '5 pm' });
    await press(page, 'Save proposed terms');
    await sees('Saved in the original booking / advance records.');
    // The hash still has its `#`, so it can be handed to `as` unchanged. Each person then opens
    // this very offer instead of looking for it in a list.
    const offer = new URL(page.url()).hash;
    // Her session opens before the offer is sent, because the number on her badge must be known
    // beforehand to see it grow.
    const marisol = await second(browser, town, 'marisol', '#/work/home');
    const badge = marisol.locator('.navigation-count[data-work-unread]');
    // A badge without text counts as 0, since `Number('')` is 0. The element itself must exist, or
    // `textContent` waits for it until the time runs out.
    const waiting = Number(await badge.textContent());
    const confirm = async (intent: string) => {
      await tick('I approve this exact action and its stated effect.');
      await press(page, `Confirm ${intent}`);
      // Waits until the review is gone. Otherwise the next step could start while the action is
      // still being sent.
      await expect(page.locator('[data-review]')).toHaveCount(0);
    };
    // The order matters: the commitment is approved by one person first, and only then does the
    // promoter send the offer. Both open the same address and go through the same preview and
    // confirmation.
    for (const [username, action, intent] of [
      ['sol', 'Approve exact commitment', 'approve'],
      ['rafa.d', 'Send exact in-app offer', 'send'],
    ] as const) {
      await as(username, offer);
      await page.locator('[name=intent]').selectOption(action);
      await press(page, 'Preview action');
      await confirm(intent);
      await sees('Exact booking action recorded.');
    }

    await marisol.reload();
    // Both actions together may add only one unread item for her. If the badge said 2 before, it
    // must say 3 now.
    await expect(badge).toHaveText(String(waiting + 1));
    await marisol.context().close();
    await as('marisol', '#/work/booking/artist/velvet-hinge');
    await follow(page.locator('.record-row', { hasText: 'One Long Night' }), 'Read exact offer');
    await press(page, 'Preview exact response');
    await confirm('accept');
    await sees('Accepted agreement');
    await as('rafa.d', '#/work/booking/<id>?panel=confirmed');
    await sees('Canonical lineup');
    // Both ways of booking must end in the same lineup: the band that was marked by hand and the
    // one that accepted an offer.
    for (const band of ['Velvet Hinge', 'Marrow']) await expect(page.locator('.booking-lineup')).toContainText(band);
  });

  await test.step('the proposal passes, and a ticket link makes the show public', async () => {
    await go('#/production/<id>/proposal');
    await unfold(page, 'Choose genres');
    await main.locator('details', { hasText: 'Choose genres' }).getByRole('checkbox').first().check();
    await fillIn({ 'Short show concept': 'Two bands, no hurry.', 'Who it is for *': 'Night owls' });
    // No button was pressed after the fields were filled, so this message shows that the form
    // saved itself. Submitting waits for it, so that the phase goes out with the latest words.
    await sees('Saved to One Long Night');
    await press(page, 'Submit full Phase 1 for approval');
    await sees('Phase submitted for K.X review.');
    await as('ines.k', '#/production/<id>/proposal/focus-review');
    await page.locator('[data-guide-form="review"] select').selectOption('Pass');
    await press(page, 'Record review');
    await sees('Phase approved.');

    await as('rafa.d', '#/production/<id>/promo');
    // This link is what turns the show from private to public, after the phase was approved. The
    // sheet that said `Private` in the first step must say `Public` below, and the member who was
    // turned away can read the lineup.
    await fillIn({ 'Ticket Tailor or Eventbrite URL': 'https://buytickets.at/morvane/one-long-night' });
    await press(page, 'Save public listing');
    await sees(/^Saved\.$/);
    await go('#/work/show/<id>/sheet');
    await expect(main.getByText('Public', { exact: true }).first()).toBeVisible();
    await as('juno.park', '#/event/<id>');
    for (const band of ['Velvet Hinge', 'Marrow']) await sees(band);
  });

  await test.step('a flyer is commissioned, drawn and published', async () => {
    await as('rafa.d', '#/work/flyers/new?show=<id>');
    await choose('Assigned artist', 'Bea Ortiz · @bea.o');
    // The keys are the `name` attributes of the fields, not their labels, so `fillIn` can't be
    // used for them. The three deadlines carry a time as well as a date, and the fee of 150 comes
    // back when the artist is paid.
    const terms = {
      title: 'Night flyer',
      fee: '150',
      currency: 'USD',
      revisions: '1',
      creditName: 'Two Inks',
      paymentTerms: 'Cash',
      draftDue: `${inDays(3)}T12:00`,
      finalDue: `${inDays(6)}T12:00`,
      paymentDue: `${inDays(70)}T12:00`,
      logos: 'None',
      sizes: 'A3',
      formats: 'PNG',
      usage: 'This show',
      reason: 'Dark blue, please.',
    };
    for (const [name, value] of Object.entries(terms)) await main.locator(`[name=${name}]`).fill(value);
    await tick(/^The agreed usage permits/);
    await press(page, 'Send direct commission');
    await sees('Commission offered. Artist acceptance is still required.');
    const commission = new URL(page.url()).hash;
    // The quote needs an administrator's approval as well as the artist's consent. Here the
    // approval comes first, and the artist then accepts the brief.
    await as('sol', commission);
    await follow(main, 'Terms / payment');
    await fillIn({ 'Admin fee/currency approval reason': 'Within the budget.' });
    await press(page, 'Approve this exact quote');
    await sees('Admin approved this exact quote.');

    await as('bea.o', commission);
    await tick(/^I accept this exact brief/);
    await press(page, 'Accept commission');
    await sees(/^Saved\. Current version/);
    await follow(main, 'Artwork / versions');
    // Read after following the link, so it leads to the artwork and not to the terms. The
    // promoter, the artist and the administrator all return to it.
    const artwork = new URL(page.url()).hash;
    await fillIn({ 'Version name': 'Blue' });
    await choose('Artwork stage', 'Final');
    await choose('Readiness', 'Final exports ready');
    // The picture is drawn in memory, 80 by 120 pixels of plain navy, so the test needs no image
    // file on disk. It has to be a real PNG, because the last check of this step asks whether a
    // browser can show it.
    const buffer = await sharp({ create: { width: 80, height: 120, channels: 3, background: 'navy' } })
      .png()
      .toBuffer();
    await page.getByLabel(/^Private JPEG/).setInputFiles({ name: 'blue.png', mimeType: 'image/png', buffer });
    await press(page, 'Save artwork version');
    await sees('Artwork version saved. Submit that exact version when it is ready.');
    await press(page, 'Submit this exact version');
    await sees(/^Saved\. Current version/);
    // The file passes through three hands in a fixed order: the promoter approves version 1, the
    // artist delivers it, and the administrator publishes it. Each of them opens the same artwork
    // and finds the button for their own part.
    await as('rafa.d', artwork);
    await fillIn({ 'What was checked?': 'Names and date.' });
    await press(page, 'Approve exact v1');
    await sees(/^Saved\. Current version/);
    await as('bea.o', artwork);
    await tick(/^These exact approved final exports/);
    await press(page, 'Deliver approved final assets');
    await sees(/^Saved\. Current version/);
    await as('sol', artwork);
    await tick(/^Replace this show’s public flyer/);
    await press(page, 'Publish approved flyer to show');
    await sees('Publication recorded · v1');
    await as('juno.park', '#/event/<id>');
    await sees('Two Inks');
    // `naturalWidth` is 0 while a picture is loading and stays 0 if it is broken. The check
    // repeats until there is a width, so an image element without a working file does not pass.
    await expect(main.getByRole('img', { name: /flyer/i }).first()).not.toHaveJSProperty('naturalWidth', 0);
  });

  await test.step('a promo item with that flyer is approved', async () => {
    await as('rafa.d', '#/work/marketing/show/<id>');
    await follow(main, 'Prepare a promo item');
    await fillIn({ 'Working caption': 'Two bands, no hurry.', 'Due date': inDays(30) });
    // The select is found by one of its options, the title given to the commission above. Index 1
    // passes over the first entry of the list and takes the next.
    await main.locator('select:has(option:has-text("Night flyer"))').selectOption({ index: 1 });
    await press(page, 'Save working draft');
    await sees('Saved. External publication remains a separate manual step.');
    // The address is read before `as` leaves the page, since arguments are worked out before the
    // call. The reviewer thus opens the draft that was just saved.
    await as('ines.k', new URL(page.url()).hash);
    await choose('Action', 'Approve exact copy & asset');
    await fillIn({ 'What u checked': 'Date and room.' });
    await press(page, 'Preview exact action');
    await tick('I reviewed this exact action');
    await press(page, 'Confirm approve');
    await sees('Recorded. No external post or message was sent.');
    await go('#/operations/<id>/promotion');
    await expect(main).toContainText('Two bands, no hurry.');
  });

  await test.step('a task is done', async () => {
    await as('rafa.d', '#/work/show/<id>/tasks');
    await page.locator('[data-quick-assign]').first().click();
    await dialog.getByLabel('Task title').fill('Borrow a lamp');
    await pick('Assign to', '@dev.p');
    await press(dialog, 'Assign task');
    await sees('Assigned to @dev.p');
    await press(dialog, 'Done');
    // `getAttribute` gives the link as it is written, not a full URL, so it serves as the hash for
    // `as`. Both the helper and the promoter go back to the task by it.
    const task = (await page.getByRole('link', { name: 'Borrow a lamp', exact: true }).getAttribute('href')) ?? '';
    await as('dev.p', task);
    await press(page, 'Accept assignment');
    await press(page, 'Start / resume work');
    await fillIn({ 'What did you finish?': 'It stands backstage.' });
    await press(page, 'Submit completion for review');
    // The vanished button shows that the submission was taken. Changing to the promoter any sooner
    // could cut the request off.
    await expect(page.getByRole('button', { name: 'Submit completion for review' })).toHaveCount(0);
    await as('rafa.d', task);
    await press(page, 'Approve delivery / complete');
    await sees(/^Saved\.$/);
  });

  await test.step('the door is staffed, and given access', async () => {
    await as('sol', '#/work/shifts/new?show=<id>');
    await choose('Role', 'Door');
    await fillIn({ 'Find crew': 'tomas' });
    // The search above narrows the list to Tomas. His is the entry after the first, so it is
    // picked by its index.
    await page.getByRole('combobox', { name: 'Worker' }).selectOption({ index: 1 });
    await choose('Compensation', 'Paid');
    await fillIn({
      'Call time': '18:30',
      'Expected end': '23:00',
      'Duties & reporting instructions': 'Stamp left wrists.',
      'Response deadline in this time zone': `${inDays(5)}T12:00`,
      'Amount / hourly rate': '60',
    });
    await press(page, 'Send shift offer');
    await expect(page.getByRole('heading', { name: 'Door shift' })).toBeVisible();
    const shift = new URL(page.url()).hash;
    await as('tomas.r', '#/work/home');
    await sees('Needs your reply');
    // The link is matched by its beginning, so it may carry more after the address of the shift.
    await main.locator(`a[href^="${shift}"]`).first().click();
    await tick('I reviewed the exact terms and commitment');
    await press(page, 'Accept shift');
    // Accepting is not the end of it: the shift waits until the other side confirms the coverage,
    // which the promoter does next.
    await sees(/^Accepted — waiting on .+ confirmation$/);
    await as('rafa.d', shift);
    await press(page, 'Confirm coverage');
    await expect(page.getByRole('status').filter({ hasText: /^confirmed$/i })).toBeVisible();
    await go('#/operations/<id>/crew');
    await expect(main.locator('summary', { hasText: 'Tomas Reyes' }).first()).toContainText(/confirmed/i);

    await as('sol', '#/work/shifts?view=coverage&show=<id>');
    // A confirmed shift does not open the door tools. Access comes from a position in the show,
    // which is assigned separately below, and the warning goes away only then.
    await sees('Door access missing for this show.');
    await go('#/work/positions/<id>');
    await press(page, 'Assign Door');
    await fillIn({ 'Add a member': 'Tomas' });
    await press(page, /^Tomas/);
    await fillIn({ Reason: 'Good with a list.' });
    await press(page, 'Save assignment');
    await sees('Show position saved.');
    await go('#/work/shifts?view=coverage&show=<id>');
    // His name must show up first. The check after it asks for a text to be absent, and that would
    // pass at once on a page that is still empty.
    await sees('Tomas Reyes');
    await expect(main).not.toContainText('Door access missing for this show.');
  });

  await test.step('the night is planned', async () => {
    await as('rafa.d', '#/operations/<id>/schedule');
    await press(page, 'Add activity');
    const row = page.locator('[data-schedule-row]').last();
    await row.getByRole('textbox', { name: 'Start', exact: true }).fill('8 pm');
    await row.getByRole('textbox', { name: 'Activity or artist' }).fill('Marrow');
    // The row is saved without a button, so this message is the only sign that the activity was
    // kept. The guest list below saves itself in the same way.
    await sees('Schedule saved');
    await go('#/production/<id>/showweek');
    await press(page, '+ Add guest');
    // This guest is used twice more: she is admitted at the door as the first entry, and her name
    // must not appear in the public archive at the end.
    await fillIn({ 'First name': 'Odile', 'Last name': 'Ferrand' });
    await choose(/^Guest list/, 'Marrow');
    await sees('Saved to One Long Night');
  });

  await test.step('the night itself', async () => {
    // Half past seven lies between the doors at 7 pm and the music at 8 pm.
    await setClock(`${night}T19:30`);
    await as('tomas.r', '#/show-day/<id>');
    await press(page, 'I’m here');
    await sees(/^Arrived/);
    await press(page, /^Admit guest/);
    await sees('Door activity synced.');
    await sees(/^Admitted/);
    await as('rafa.d', '#/show-day/<id>');
    await press(page, 'Start activity');
    await sees('Running now');
    await go('#/work/lead/<id>');
    await sees('Running now');

    // Juno keeps her own session with the code on the screen while Tomas looks it up in his. Her
    // dialog must change to verified by itself, as nothing on her side is pressed or loaded again.
    const juno = await second(browser, town, 'juno.park', '#/book');
    await press(juno, 'Check-in code');
    const pass = juno.getByRole('dialog', { name: 'Your Check-In Code' });
    await expect(pass.getByRole('status')).toHaveText('Ready to scan');
    const code = await pass.locator('.backup-code').innerText();
    await as('tomas.r', '#/admin/door');
    await press(page, /^Open door for One Long Night — .+, Paper Moon/);
    await fillIn({ 'Code or exact identifier': code });
    await press(page, 'Look up');
    // Looking a code up only shows that it is valid. The entry counts once the admission type and
    // both confirmations are given and it is recorded.
    await expect(page.locator('.door-result h2')).toHaveText('Valid');
    await choose('Admission type', 'Cash');
    await fillIn({ 'How did u verify entry?': 'At the table' });
    await tick('I verified this attendee');
    await tick('This person is actually entering');
    await press(page, 'Record entry');
    await sees('Entry recorded');
    await expect(pass.getByRole('status')).toHaveText('Check-in verified');

    await juno.goto('/community/#/book/~/contents');
    await juno.locator('[data-action="sticker-open"]').first().click();
    await expect(juno.getByRole('dialog')).toContainText('One Long Night');
    await juno.getByText('File in Shows').click();
    await expect(juno.getByText('Filed in Shows.').first()).toBeVisible();
    await juno.context().close();

    await as('rafa.d', '#/staff-show/<id>/door-tally');
    // The two entries are the guest from the list and Juno with her code. The pattern allows a
    // single digit in the whole item, so `12` or `2 of 3` would fail.
    await expect(main.locator('.tally-main li', { hasText: 'First entries' })).toHaveText(/^\D*2\D*$/);
    await go('#/staff-show/<id>/door-report');
    // The sums fit together: 700 counted less 100 in the till leaves 600, which is 40 people at
    // 15. The next day's revenue form gets the same 600 and 40.
    await fillIn({
      'Venue capacity': '80',
      'Door / day-of price': '15',
      'Total door cash counted': '700',
      'Opening till': '100',
    });
    await press(page, 'Submit final report');
    await sees('Final report submitted.');
    await go('#/work/finance/show/<id>');
    // The first visible character after the label must not be a dollar sign. The door report alone
    // thus gives no net revenue; it has to be reconciled first.
    await expect(main).toContainText(/Reconciled net revenue\s*[^\s$]/);
  });

  const finance = '#/work/finance/show/<id>';
  /** Fills in a form of finance or closeout by the names of its fields, gives a reason and sends it. */
  const send = async (form: Locator, button: string, fields: Record<string, string> = {}) => {
    // The reason is put in last, so it is filled after the other fields and would replace a
    // `reason` passed by the caller. Each form sent through here must therefore have a field of
    // that name.
    for (const [name, value] of Object.entries({ ...fields, reason: 'Checked.' })) {
      const field = form.locator(`[name=${name}]`);
      // `fill` throws on a select element, so the kind of field is looked up on the page first.
      // The values for a select are the visible words of its options.
      if (await field.evaluate((one) => one.matches('select'))) await field.selectOption({ label: value });
      else await field.fill(value);
    }
    await press(form, button);
  };
  /** Checks the message on the page, as a toast from earlier may still be visible. */
  const says = (words: string) => expect(main.locator('[data-ledger-saved]')).toHaveText(words);
  const money = (kind: string) => page.locator(`[data-finance-action=${kind}]`);
  const confirmMoney = async (action: string) => {
    await tick('I reviewed these exact facts, payees and effect.');
    await press(page, `Confirm ${action}`);
    // The button has to vanish before the message is read, because the same words may still stand
    // there from the payment before.
    await expect(page.getByRole('button', { name: `Confirm ${action}` })).toHaveCount(0);
    await says('Recorded. No money was transferred by this app.');
  };

  await test.step('next day everybody is paid', async () => {
    // Noon on day 61, the day after the show.
    await setClock(`${inDays(61)}T12:00`);
    await as('sol', finance);
    await send(money('revenue'), 'Save reconciled revenue', {
      presale: '0',
      door: '600',
      other: '0',
      refunds: '0',
      fees: '0',
      paidAttendance: '40',
      policy: 'No separate deduction in these totals',
      policyNote: 'Cash only.',
      source: 'The door report',
    });
    await says('Saved. Records updated.');
    // The amounts are those agreed on earlier pages: the guarantee of 200, the flyer fee of 150
    // and the shift at 60. Each goes from accepted version to draft, commitment and payment, and
    // paying the full sum must leave $0.00 outstanding. Marrow had no offer and is not in the
    // list.
    for (const [payee, amount] of Object.entries({ 'Velvet Hinge': '200', 'Bea Ortiz': '150', 'Tomas Reyes': '60' })) {
      // Each round ends on the record of one payee, so the next has to start from the show's
      // finance page again.
      await go(finance);
      await follow(main.locator('li', { hasText: payee }), 'Link this accepted version');
      await send(money('save'), 'Save draft terms');
      await says('Saved. Records updated.');
      await send(money('lineAction'), 'Preview exact action', { intent: 'Approve spending commitment' });
      await confirmMoney('commit');
      const payment = { intent: 'Record actual payout / refund', amount, paidOn: inDays(61), reference: 'Cash' };
      await send(money('lineAction'), 'Preview exact action', payment);
      await confirmMoney('payment');
      await sees(`Recorded paid $${amount}.00 / outstanding $0.00`);
    }
    await go('#/operations/<id>/budget');
    for (const amount of ['$200.00', '$150.00', '$60.00']) await expect(main).toContainText(amount);
    await as('tomas.r', '#/work/finance');
    await main.locator('li', { hasText: 'One Long Night' }).getByRole('link').first().click();
    await sees('Your pay record');
    await sees('recorded paid $60.00 / remaining $0.00');
  });

  await test.step('two people sign the settlement', async () => {
    await as('rafa.d', `${finance}/settlement`);
    await send(money('settlement'), 'Preview settlement', { intent: 'Prepare current settlement / amendment' });
    await confirmMoney('prepare settlement');
    // Whoever prepares the settlement is not offered its approval. That takes a second person, who
    // signs in below.
    await expect(main).not.toContainText('Approve this exact prepared version');
    await as('noor.h', `${finance}/settlement`);
    await send(money('settlement'), 'Preview settlement', { intent: 'Approve this exact prepared version' });
    await confirmMoney('approve settlement');
    await sees(/^Version 1 \/ /);
  });

  await test.step('it is closed, and takes its place in the history of the scene', async () => {
    const closing = (kind: string) => page.locator(`[data-co-action=${kind}]`);
    const confirm = async (action: string) => {
      await tick('I reviewed these exact facts, people and effect.');
      await press(page, `Confirm ${action}`);
      await says('Recorded. Other work and privacy settings remain independent.');
    };
    await as('rafa.d', '#/work/closeout/show/<id>');
    await tick('I verified this show actually happened and has finished.');
    await send(closing('occurrence'), 'Verify actual show completion');
    await sees('Actual completion recorded. No attendance or payment inferred.');
    const needs = page.locator('[data-co-handoff]', { hasText: 'Assign follow-up' });
    // The number is read once, but `needs` is looked up afresh each time. Every follow-up that is
    // assigned leaves the list, so `first()` gives the next open one: from 3 the list goes to 2, 1
    // and 0.
    for (let left = await needs.count(); left > 0; left--) {
      const key = await needs.first().getAttribute('data-co-handoff');
      // The key is encoded for the address, as it may hold characters that mean something there.
      // The selector below compares it with the attribute and so uses it as it is.
      await go(`#/work/closeout/show/<id>?handoff=${encodeURIComponent(key ?? '')}`);
      await send(page.locator(`[data-co-action=followup][data-co-key="${key}"]`), 'Assign follow-up', {
        owner: 'Rafael Duarte',
        due: inDays(68),
      });
      // Without this wait the next round could read the key of the item that was just assigned.
      await expect(needs).toHaveCount(left - 1);
    }
    await tick('I checked which listed artists actually performed.');
    for (const band of ['Velvet Hinge', 'Marrow']) await page.getByLabel(band, { exact: true }).check();
    const groups = page.locator('[data-co-group]');
    // `all()` below takes whatever is on the page at that moment and does not wait. Checking for
    // five groups first makes sure that none is left out.
    await expect(groups).toHaveCount(5);
    for (const group of await groups.all()) {
      await send(group.locator('[data-co-action=review]'), 'Mark current facts reviewed');
      await expect(group.getByText('Reviewed current facts')).toBeVisible();
    }
    await fillIn({ 'Private factual closeout summary': 'All paid.' });
    await send(closing('close'), 'Preview administrative archive');
    await confirm('close');
    await sees('Administration archived');
    await go('#/staff-show/<id>/door-report');
    // Archiving the administration also locks the door report, which was still open to edits until
    // then.
    await sees('Closeout is locked. Reopen closeout to edit the report.');

    await as('sol', '#/work/closeout/show/<id>');
    await fillIn({ 'Public factual summary': 'Two bands, and nobody hurried.' });
    await tick('I checked creator credit/usage and these selected public facts.');
    // Publishing is a step of its own, done here by another person after the administrative
    // archive. Until then the history has no public summary.
    await send(closing('publish'), 'Preview public archive');
    await confirm('publish');
    await as('juno.park', '#/archive');
    await follow(main.locator('li, article', { hasText: 'One Long Night' }), 'Open show history: One Long Night');
    await sees('Verified finished show');
    await expect(main).toContainText('Two bands, and nobody hurried.');
    // The public page may tell what happened, but neither sums of money nor the name of a guest.
    await expect(main).not.toContainText(/\$|Odile/);
  });
});

/*
 * Runs the feature request panel in a browser page against made-up answers. `view` makes the
 * record, and `open` draws and mounts the panel and returns helpers to choose files, press buttons
 * and read messages. The tests then compare what the page says with the writes that were recorded.
 * To imitate a change made elsewhere, a test alters `stands`, from which the next drawing is made.
 */
import { expect, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { madeUpShell, refusal } from '../../testing/made-up-shell.ts';
import { built, html } from '../kit/markup.ts';
import type { HomepageFeatureRequest } from '../records/show-answers.ts';
import { mountFeatureRequest } from './homepage-feature-forms.ts';
import { type FeatureRequestView, featureRequestMarkup } from './homepage-feature-request.ts';

const view = (also: Partial<HomepageFeatureRequest> = {}): FeatureRequestView => ({
  event: { id: 'a' },
  rights: { editProduction: true },
  guide: {
    showState: 'active',
    homepageFeatureRequest: {
      state: 'draft',
      reviewRole: 'K.X Operations',
      revision: 2,
      previousRequests: [],
      media: {},
      mode: 'partial',
      note: '',
      ...also,
    },
  },
});

/**
 * `answers` maps a method and address to the reply, and `also` replaces fields of the draft
 * request.
 */
const open = async (answers: Parameters<typeof madeUpShell>[0], also?: Partial<HomepageFeatureRequest>) => {
  const made = madeUpShell(answers);
  const { main } = made;
  // A copy that the drawing function reads each time, so changes to it show after the next redraw.
  const stands = { ...also };
  const shell = {
    ...made.shell,
    // A redraw brings a new panel without a listener, so it has to be mounted again, with this
    // same shell.
    async render() {
      await made.shell.render();
      mountFeatureRequest(main, shell);
      return true;
    },
  };
  await made.page(() => featureRequestMarkup(view(stands)));
  mountFeatureRequest(main, shell);
  // A draft without a decision is drawn folded, and its controls could not be clicked.
  (main.querySelector('details') as HTMLDetailsElement).open = true;
  return {
    ...made,
    stands,
    // A script can only fill a file field with a `FileList`, which `DataTransfer` provides. The
    // bytes are all zero; only the size matters.
    choose(label: string, megabytes: number) {
      const chosen = new DataTransfer();
      chosen.items.add(new File([new Uint8Array(megabytes * 1_048_576)], 'film.mp4'));
      (screen.getByLabelText(label).element() as HTMLInputElement).files = chosen.files;
    },
    press: (name: string) => userEvent.click(screen.getByRole('button', { name })),
    said: (hook: string) => main.querySelector(`[data-feature-request-${hook}]`)?.textContent,
  };
};

test('only who produces a running show is offered the panel', () => {
  // `also` replaces whole fields: `rights: {}` leaves no right at all, rather than adding to the
  // first ones.
  const { event, rights, guide } = view();
  const drawn = (also: Partial<FeatureRequestView>) =>
    String(featureRequestMarkup({ event, rights, guide, ...also })) !== '';
  expect([
    drawn({}),
    drawn({ rights: { admin: true } }),
    drawn({ rights: {} }),
    drawn({ guide: { ...guide, showState: 'archived' } }),
  ]).toEqual([true, true, false, false]);
});

test('a file that is too large stays here; a saved one gives the next write its revision', async () => {
  const address = '/workspace/shows/a/feature-request';
  const { main, choose, press, said, writes, answers, shell, stands } = await open({
    [`POST ${address}/media`]: { revision: 3, media: { main: { filename: 'film.mp4' } } },
    [`POST ${address}`]: refusal(409, 'This request changed.'),
  });
  // 17 MB against a limit of 16 for videos; the image below has 5 against 4. Neither may lead to a
  // write.
  choose('Choose main video', 17);
  await press('Save main video');
  await expect.poll(() => said('error')).toBe('Choose a file up to 16 MB.');
  choose('Choose background image', 5);
  await press('Save background image');
  await expect.poll(() => said('error')).toBe('Choose a file up to 4 MB.');
  choose('Choose main video', 1);
  await press('Save main video');
  await expect.poll(() => said('status')).toBe('Material saved.');
  expect(main.querySelector('[data-feature-file=main]')?.textContent).toBe('film.mp4');

  // This box can be ticked because the saved upload has just enabled it.
  await userEvent.click(screen.getByRole('checkbox', { name: 'Main video' }));
  await userEvent.type(screen.getByLabelText('What should we highlight?'), 'The fire');
  // From now on the record is at revision 4 with someone else's note, while the page still holds
  // revision 3.
  Object.assign(stands, { revision: 4, media: { main: { filename: 'film.mp4' } }, note: 'The rain' });
  await press('Send feature request');
  // The file meant is the 5 MB background image, which was refused but is still chosen.
  await expect.poll(() => main.textContent).toContain('film.mp4 is chosen but not saved yet.');
  (screen.getByLabelText('Choose background image').element() as HTMLInputElement).value = '';
  await press('Send feature request');
  await expect.poll(() => main.textContent).toContain('This request changed. What you typed is kept');
  expect(main.textContent).toContain('Saved now: “The rain”');
  // The refusal has redrawn the panel at revision 4, so the same press can now succeed.
  answers[`POST ${address}`] = {};
  await press('Send feature request');
  await expect.poll(() => shell.toast).toHaveBeenCalledWith('Feature request sent.', { success: true });
  // Six presses made three writes: two files were too large, and one request was held back by the
  // unsaved file.
  const [upload, refused, sent] = writes();
  // 1,048,576 bytes leave a remainder of 1 when divided by 3, hence the two equals signs after the
  // row of A's.
  expect(upload).toMatchObject({
    revision: 2,
    slot: 'main',
    filename: 'film.mp4',
    base64: expect.stringMatching(/^A+==$/),
  });
  expect(sent).toEqual({ revision: 4, action: 'submit', mode: 'partial', note: 'The fire', remove: ['main'] });
  // The refused write used revision 3 from the upload, and the repeated one revision 4 from the
  // redraw. The typed note and the ticked removal came through unchanged.
  expect(refused).toEqual({ ...sent, revision: 3 });
});

test('a request under review can only be withdrawn', async () => {
  const { main, press, writes } = await open(
    { 'POST /workspace/shows/a/feature-request': {} },
    { state: 'submitted', note: 'The fire' },
  );
  // Under review, neither the upload forms nor the wishes are drawn.
  expect([...main.querySelectorAll('input, textarea')]).toEqual([]);
  await press('Withdraw to edit');
  // The nulls show that the withdraw form has no mode or note field.
  await expect.poll(writes).toEqual([{ revision: 2, action: 'withdraw', mode: null, note: null, remove: [] }]);
});

test('a request names its layout before it is sent, and loses no text beside it', async () => {
  const { main, press } = await open({ 'POST /workspace/shows/a/feature-request': {} });
  // The review form of a phase disappears when the phase has changed in the meantime.
  main.append(built(html`<form><label>Review notes<textarea name="notes"></textarea></label></form>`));
  await userEvent.fill(screen.getByLabelText('Review notes'), 'The caption');
  await userEvent.fill(screen.getByLabelText('What should we highlight?'), 'The fire');
  expect(main.textContent).toContain('Preferred layout: Part-feature on the show list');
  await press('Send feature request');
  // The redraw after sending has no place for the added form, so its text must turn up in this
  // dialog.
  await expect.poll(() => document.querySelector('dialog.unplaced-typing textarea')).toHaveValue('The caption');
});

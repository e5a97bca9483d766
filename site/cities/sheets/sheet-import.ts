/** The import of a private snapshot: its form, the plan to review, and the buttons that apply it. */
import { messageOf } from '../../kit/answers.ts';
import { setDisabled, whileDisabled } from '../../kit/forms/disabling.ts';
import { selectField } from '../../kit/forms/form-controls.ts';
import { fill, html, type Markup, nothing, type Value } from '../../kit/markup.ts';
import {
  actions,
  button,
  fileLine,
  fold,
  formGrid,
  hint,
  panel,
  recordList,
  recordRow,
  stamp,
  statusLine,
  submitButton,
} from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { SheetAction, SheetImportPlan, ShowCalendarSnapshot } from '../../records/sheet-records.ts';
import { sayIn } from './sheet-files.ts';
import { applySheets, previewOf, type Run, readSnapshot, uploadPacks } from './sheet-transfer.ts';
import './sheet-import.css';

/**
 * As a Record over SheetAction, this fails to compile if an action is added without a look. The
 * labels serve the stamps and, in lower case, the counts above the plan.
 */
const actionLooks: Record<SheetAction, [label: string, state: string]> = {
  create: ['Create working show', 'approved'],
  merge: ['Fill missing workspace fields', 'approved'],
  archive: ['Archive', 'archived'],
  review: ['Needs a match', 'waiting'],
};

/**
 * The plan's box is inside the form, so events from its selects and its apply button bubble up to
 * the listeners of mountImport. The field names "snapshot" and "packs" are the ones looked up
 * there.
 */
export const importPanel = (): Markup =>
  panel(
    'Import a private snapshot',
    html`<form class="stack" data-notion-import>
      ${formGrid(
        [
          fileLine('snapshot', 'Show Calendar snapshot', {
            accept: '.json,application/json',
            attributes: html`required`,
          }),
          fileLine('packs', 'Original attachment packs / optional', {
            accept: '.kxassets',
            attributes: html`multiple`,
          }),
        ],
        { className: 'form-width' },
      )}
      ${actions([submitButton('Preview import'), button('Upload or resume attachments', { attributes: html`data-notion-upload` })])}
      ${statusLine()}
      <div class="stack" data-notion-plan hidden></div>
    </form>`,
  );

/**
 * An empty list gives false, which leaves no empty ul behind.
 */
const lines = (texts: string[]): Value =>
  texts.length > 0 && html`<ul class="small">${texts.map((text) => html`<li>${text}</li>`)}</ul>`;

const entryName = ({ date, title }: { date: string; title: string }): string =>
  `${dayLabel(date, { empty: 'Undated' })} · ${title}`;

const reconciliation = ({ calendar }: SheetImportPlan): Value => {
  // Zero and missing counts are treated alike. A batch with 0 source rows but 3 removed ones still
  // shows the fold, and one with neither shows nothing.
  if (!calendar?.source && !calendar?.removed) return nothing;
  const { source, matched, excluded, review, removed = 0, distinct, months, unresolved } = calendar;
  // The eligible number of a month is its new and matched rows together: 5 new and 7 matched read
  // "12 eligible".
  return fold(
    'Historical calendar reconciliation',
    [
      hint(
        `${source} dated source rows · ${calendar.new} new · ${matched} matched · ${excluded} excluded · ${review} unresolved · ${removed} previously removed. ${distinct} distinct calendar entries in this batch.`,
      ),
      lines(
        months.map(
          (one) =>
            `${one.month} · ${one.source} source · ${one.new + one.matched} eligible · ${one.excluded} excluded · ${one.review} unresolved`,
        ),
      ),
      lines(unresolved.map((row) => `${entryName(row)} · ${row.reason}`)),
    ],
    { boxed: true, open: true },
  );
};

/**
 * The first option has an empty value and stands for no match, which apply leaves out. The id in
 * data-notion-match is the key for both the remembered choice and the match that is sent.
 */
const matchField = (id: string, label: string, none: string, candidates: [string, string][]): Markup =>
  selectField(`match ${id}`, label, [['', none], ...candidates], '', { attributes: html`data-notion-match="${id}"` });

const itemRow = (item: SheetImportPlan['items'][number]): Markup => {
  const { id, date, action, candidates } = item;
  const [label, state] = actionLooks[action];
  // A match is offered only among candidates on the entry's own date. The select itself is drawn
  // just for entries whose action is "review", so the other rows have a stamp and no body.
  const sameDate = candidates.filter((one) => one.date === date);
  return recordRow({
    title: entryName(item),
    stamp: stamp(state, html`<strong>${label}</strong>`),
    body:
      action === 'review' &&
      formGrid(
        matchField(
          id,
          'Same-date match',
          'Leave for review',
          sameDate.map(({ id, title, kind }) => [id, `${title} · ${kind}`]),
        ),
      ),
  });
};

const planMarkup = (plan: SheetImportPlan): Markup => {
  const { count, summary, archiveReview, items } = plan;
  // Turns a summary such as { create: 3, archive: 2 } into "3 create working show" and "2
  // archive", which are joined below.
  const counts = Object.entries(summary).map(
    ([action, many]) => `${many} ${actionLooks[action as SheetAction][0].toLowerCase()}`,
  );
  // Candidates are bare ids here, so the id is both the value and the text of an option. These
  // selects end up in the same set of matches as those of the item rows.
  const historical = archiveReview.map((row) =>
    matchField(
      row.id,
      entryName(row),
      'Leave historical match for review',
      row.candidates.map((id) => [id, id]),
    ),
  );
  return html`<p><strong>${count} calendar entries</strong> · ${counts.join(' · ')}</p>
    ${reconciliation(plan)}
    ${historical.length > 0 && formGrid(historical)}
    ${recordList(items.map(itemRow))}
    ${actions(button('Apply show sheets', { kind: 'primary', attributes: html`data-notion-apply` }))}`;
};

/**
 * Connects the form to a cycle of preview, review and apply. A preview stores the snapshot with
 * its plan, the selects add matches, and apply sends them together. Uploading packs needs no
 * preview. Everything goes through act, which lets one action run at a time and reports its
 * failures.
 */
export const mountImport = (
  form: HTMLFormElement,
  { api, toast }: Pick<ScreenHelpers, 'api' | 'toast'>,
  signal: AbortSignal,
  /** Runs when sheets have been imported, perhaps only some of them. */
  onApplied: () => unknown,
): void => {
  // Looked up at each use, so the files are the ones chosen at that moment.
  const field = (name: string) => form.elements.namedItem(name) as HTMLInputElement;
  const chosen = (name: string) => [...(field(name).files ?? [])];
  const box = form.querySelector('[data-notion-plan]') as HTMLElement;
  const run: Run = { api, signal, say: (words) => sayIn(form, words) };
  /** Reports the end of a run, as a toast if its page was left. */
  const end = (words: string, failed = false) => (signal.aborted ? toast(words) : sayIn(form, words, failed));
  /** The chosen matches, by entry. They are kept for a new preview of the same snapshot. */
  const picked = new Map<string | undefined, string>();
  // Queried anew on each call, because show replaces the plan and its selects.
  const selects = () => [...box.querySelectorAll('select')];
  // The plan is kept with the snapshot it was made from, so apply sends what was reviewed without
  // reading the file again.
  let reviewed: { snapshot: ShowCalendarSnapshot; plan: SheetImportPlan } | undefined;
  let isBusy = false;

  // Draws the given plan, or empties and hides the box if called without one.
  const show = (next?: typeof reviewed): void => {
    reviewed = next;
    fill(box, next ? planMarkup(next.plan) : nothing);
    box.hidden = !next;
    // Selects again what was picked before, if that option still exists. An entry that was never
    // picked looks up undefined, which equals no option value, so it stays on its first option.
    for (const { options, dataset } of selects())
      for (const option of options) if (option.value === picked.get(dataset.notionMatch)) option.selected = true;
  };

  const preview = async () => {
    // The old plan goes first, so a preview that fails leaves nothing to apply.
    show();
    run.say('Comparing the snapshot with Crew HQ…');
    const snapshot = await readSnapshot(chosen('snapshot')[0]);
    show({ snapshot, plan: await previewOf(api, snapshot) });
    run.say('Review the proposed changes, then apply the show sheets.');
  };

  // Reads the chosen snapshot itself, so an interrupted upload can be resumed without a new
  // preview.
  const upload = async () => end(await uploadPacks(run, await readSnapshot(chosen('snapshot')[0]), chosen('packs')));

  const apply = async (pressed: HTMLElement) => {
    if (!reviewed) return;
    const { snapshot, plan } = reviewed;
    // Selects left on their empty option are dropped. Reading value directly also works while act
    // has the selects disabled, whereas FormData would skip them.
    const choices = selects().filter(({ value }) => value);
    const matches = Object.fromEntries(choices.map(({ dataset, value }) => [dataset.notionMatch, value]));
    // Pieces are saved one after another, so a run that fails or is stopped may already have saved
    // some. Hence onApplied runs in either case, and its result is not awaited.
    const { saved, unmatched } = await applySheets(run, snapshot, plan, matches).finally(() => void onApplied());
    // With 40 saved and 2 unmatched this reads "40 show sheets saved. 2 working shows still need a
    // match."
    const done = `${saved} show sheets saved.${unmatched ? ` ${unmatched} working shows still need a match.` : ''}`;
    // Takes away the button of the plan just applied. A new preview draws a new one.
    pressed.hidden = true;
    for (const select of selects()) setDisabled(select, true);
    // Without packs the run ends here. With packs the same message is shown as progress and then
    // repeated before the result of the upload.
    if (!chosen('packs').length) return end(done);
    run.say(done);
    // The sheets are saved, even if uploading their attachments fails.
    await uploadPacks(run, snapshot, chosen('packs')).then(
      (closing) => end(`${done} ${closing}`),
      (failure) => end(`${done} ${messageOf(failure)}`, true),
    );
  };

  /** Runs one action at a time, always with the snapshot that it started with. */
  const act = async (pressed: HTMLButtonElement, work: (pressed: HTMLElement) => Promise<void>) => {
    // A second action is dropped, not queued. This also covers a submit from the keyboard while
    // another button's work is running.
    if (isBusy) return;
    isBusy = true;
    // The work starts here and is awaited only after the scrolling, so the status line comes into
    // view at once. The snapshot field and the selects are disabled as well, to keep the input
    // steady during the run.
    const working = whileDisabled([pressed, field('snapshot'), ...selects()], () => work(pressed));
    // The apply button is below a long plan, and the progress above it, so scroll up.
    form.querySelector('.status-line')?.scrollIntoView({ block: 'nearest' });
    // The failure is caught here so that the next line still runs. Otherwise isBusy would stay
    // true and block the form.
    await working.catch((failure) => end(messageOf(failure), true));
    isBusy = false;
  };

  // One listener per event type sits on the form, so a redrawn plan needs no new ones. The signal
  // removes them with the page.
  const on = (type: string, heard: (event: Event, target: Element) => unknown) =>
    form.addEventListener(type, (event) => heard(event, event.target as Element), { signal });
  on('submit', (event) => {
    // Keeps the browser from submitting the form itself and loading a new page.
    event.preventDefault();
    return act(form.querySelector('[type=submit]') as HTMLButtonElement, preview);
  });
  on('click', (_, target) => {
    // The click may land on an element inside a button, so the nearest matching ancestor is taken.
    // Other clicks find null and do nothing.
    const pressed = target.closest<HTMLButtonElement>('[data-notion-upload], [data-notion-apply]');
    return pressed && act(pressed, pressed.matches('[data-notion-apply]') ? apply : upload);
  });
  on('change', (_, target) => {
    // An empty choice is stored too, so a match that was taken back stays so after a new preview.
    if (target instanceof HTMLSelectElement) picked.set(target.dataset.notionMatch, target.value);
    // Just a new snapshot goes further. It makes the plan and the picked matches obsolete, while
    // choosing other packs leaves both alone.
    if (target !== field('snapshot')) return;
    picked.clear();
    show();
    run.say('');
  });
};

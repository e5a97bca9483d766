/** An open record: its pickers, the live preview card, and merging with somebody else's changes. */
import type { Api } from '../../kit/answers.ts';
import { describeInvalid, goToField, reportInvalid } from '../../kit/forms/field-messages.ts';
import { errorLine, textsOf } from '../../kit/forms/form-values.ts';
import { mountRemotePickers, pickedChoices } from '../../kit/forms/remote-picker.ts';
import { labelledLinks } from '../../kit/forms/typed-lists.ts';
import { forgetTyping, hasTyping } from '../../kit/forms/typing.ts';
import { built } from '../../kit/markup.ts';
import { redraw } from '../../kit/redraw.ts';
import { type LivePage, livePage } from '../../kit/sync/live-page.ts';
import { undecided } from '../../pages/shared/fact-editors.ts';
import type { RemoteChoice } from '../../records/choice-records.ts';
import type { ContentChange, ContentEntry, ContentFields, ContentIntent } from '../../records/content-records.ts';
import { descriptionRow } from './content-fields.ts';
import { workingCard } from './content-previews.ts';
import { enter, mergedEntry, readEntry } from './content-reading.ts';
import { type RecordPlace, recordPage } from './content-record.ts';

/**
 * The desk uses this text too: when nothing is mounted, and when a refused list write turns out to
 * have ended access. If that happened while confirming, it shows the next one.
 */
export const outOfScope = 'Content is no longer available in your current scope.';
export const accessChanged = 'Your content access changed. Private drafts cleared.';

interface Opening {
  api: Api;
  record: ContentEntry;
  place: RecordPlace;
  /**
   * Reads the route that `record` came from, so that the answer can be compared with it and take
   * its place.
   */
  load(): Promise<ContentEntry>;
  signal: AbortSignal;
}

/**
 * Ties one drawn record to its pickers, its preview card and a regular look for newer versions.
 * `record` is the version that the fields were drawn from. Only draw() replaces it, and change()
 * sends its version, so the typed fields and the version number stay together.
 */
export const openEditor = (root: HTMLElement, { api, place, load, signal, ...opening }: Opening) => {
  let { record } = opening;
  const part = (hook: string) => root.querySelector(hook) as HTMLElement;
  const fields = () => part('[data-cc-fields]');
  // A kind without this picker gives an empty list, so follow() can ask for both picture pickers
  // whatever the kind.
  const pickedIn = (name: string): RemoteChoice[] => {
    const picker = part(`[data-remote-picker="${name}"]`);
    return picker ? pickedChoices(picker) : [];
  };

  /** Every picked photo has a field for its description. Photos that stay keep their typed text. */
  const followPhotos = (rows: HTMLElement): void => {
    // Begins with all rows on the page. Those still in the map after the loop belong to photos
    // that are no longer picked. With rows a and b and picks b and c, b is kept, c is added and a
    // is removed.
    const unused = new Map(
      [...rows.querySelectorAll<HTMLElement>('[data-cc-alt]')].map((row) => [row.dataset.key, row]),
    );
    for (const { id, label, image } of pickedIn('images')) {
      // A function, so that a row is built only for a photo that has none. A photo that was
      // removed and picked again starts with its recorded description, not the one typed before.
      const made = () => built(descriptionRow(id, record.entry.imageAlts?.[id])).firstElementChild as HTMLElement;
      const row = unused.get(id) ?? rows.appendChild(made());
      unused.delete(id);
      (row.querySelector('.hint') as Element).textContent = label;
      const picture = row.querySelector('img') as HTMLImageElement;
      picture.hidden = !image;
      if (image) picture.src = image;
    }
    for (const row of unused.values()) row.remove();
  };

  const follow = (): void => {
    if (!fields()) return;
    if (record.kind === 'gallery') followPhotos(part('[data-cc-alts]'));
    const pictures = [...pickedIn('images'), ...pickedIn('editorialHero')];
    redraw(part('[data-cc-card]'), workingCard(record.kind, readEntry(record, fields()), pictures));
  };

  // A pick reaches follow() through `changed`, typing through the two listeners below. The call
  // after them draws the card once for the values as loaded.
  const pickers = mountRemotePickers(root, { api, route: '/admin/content-desk/options', signal, changed: follow });
  for (const type of ['input', 'change']) root.addEventListener(type, follow, { signal });
  follow();

  const live: LivePage<ContentEntry> = livePage(root, {
    every: 7000,
    shown: record,
    load,
    // The impact is compared as well, so changed benefits count as news even if the record has
    // kept its version.
    compare: ({ version, impact }) => [version, impact],
    draw(newest) {
      // Has to come first: the merge needs the old record as its base and the fields as they were
      // typed. Both are gone after the next steps.
      const merged = mergedEntry(record, fields(), newest);
      record = newest;
      // The fields are drawn from the newest record. The reason and everything else below them keep their typing.
      forgetTyping(fields());
      part('[data-cc-form="editor"] > .form-error').textContent = '';
      redraw(root, recordPage(record, place, true));
      // The redraw has put the newest values into the fields. This enters the merged ones, and
      // follow() then brings the card into line with them.
      enter(record, fields(), merged);
      pickers.reload();
      follow();
    },
    texts: {
      newer: 'Recorded content or affected benefits changed. Your typing is retained. ',
      take: 'Read latest, keeping only my changed fields',
      taken:
        'Latest source loaded. Your changed fields remain; untouched fields use the latest source. Review every current affected benefit and preview again.',
      down: 'Refresh failed. Last successful data stays visible; a current preview is still required.',
      ended: accessChanged,
      endedByWrite: outOfScope,
      endedByConfirmation: accessChanged,
    },
  });
  signal.addEventListener('abort', live.stop);

  /** A yes-or-no fact that was written beside "Unknown" would be published as unknown. */
  const checkFacts = ({ guide = {} }: ContentFields): void => {
    const groups = fields().querySelectorAll('[data-cc-fact]');
    for (const [index, [key, label]] of (record.facts ?? []).entries()) {
      // Facts and groups are matched by position, which holds because venueFields() draws one
      // group for each fact in the same order. Untouched groups are skipped, so an old undecided
      // fact does not block a change elsewhere.
      const fact = guide[key];
      const group = groups[index];
      const message = fact && group && hasTyping(group) && undecided(fact);
      if (message) throw new Error(`${label}: ${message}`);
    }
  };

  /** A draft needs nothing but a reason. */
  let isDraft = true;

  return {
    /** After a refusal, marks all missing fields at once. */
    nameMissing(form: HTMLFormElement): void {
      const refusal = errorLine(form).textContent ?? '';
      // checkFacts() starts its message with the fact's label, and the group is found again by
      // looking for its legend in that message.
      const named = [...form.querySelectorAll('[data-cc-fact]')].find((fact) =>
        refusal.includes(fact.querySelector('legend')?.textContent ?? ''),
      );
      if (named) {
        goToField(named.querySelector('select') as HTMLElement);
        return;
      }
      const reason = form.elements.namedItem('reason') as HTMLTextAreaElement;
      // If nothing is missing in the form, the refusal had another cause and its message stays.
      if (isDraft ? reason.validity.valid : !form.querySelector(':invalid')) return;
      if (isDraft) goToField(describeInvalid(reason));
      else reportInvalid(form);
      // The messages beside the fields replace the server's general message.
      errorLine(form).textContent = '';
    },
    /** The change that the form describes. */
    change(form: HTMLFormElement, data: FormData): ContentChange {
      const { intent, publishAt, reason, ruleMode } = textsOf(data, 'intent', 'publishAt', 'reason', 'ruleMode');
      // Kept for nameMissing(), which runs after the refusal and has no form data. An empty intent
      // counts as saving.
      isDraft = !intent || intent === 'save';
      const reviewed = [...form.querySelectorAll<HTMLInputElement>('[name=reviewed]:checked')];
      const entry = readEntry(record, fields());
      checkFacts(entry);
      // Only now, as the page also reads links that are half written.
      labelledLinks(textsOf(data, 'editorialLinks').editorialLinks);
      // A publishing time without a zone is read in the browser's own and sent in UTC: 20:00 typed
      // two hours ahead of UTC goes out as 18:00Z. Empty or unreadable text becomes ''. Only
      // ticked benefits are listed, each with the version that was on the page.
      return {
        entry,
        reason,
        ruleMode,
        version: record.version,
        intent: (intent || 'save') as ContentIntent,
        publishAt: (publishAt && new Date(publishAt).toJSON()) || '',
        creditConsent: data.has('creditConsent'),
        reviewedBenefits: reviewed.map(({ value, dataset }) => ({
          id: value,
          version: dataset.version ?? '',
          decision: 'keep_original',
        })),
      };
    },
    /** A sticker gets the new picture as its artwork. For other records it is now among the choices. */
    uploaded(picture: RemoteChoice): void {
      const artwork = part('[data-remote-picker="artwork"]');
      if (artwork) pickers.pick(artwork, picture);
      pickers.reload();
    },
  };
};

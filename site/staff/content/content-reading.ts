/** Reads the editor's fields into an entry, and applies somebody's changes to a newer record. */
import { controlsByKey, controlsOf, isBox, isCarried, presentValue, setValue } from '../../kit/forms/form-values.ts';
import { fromRecord } from '../../kit/forms/implied-choice.ts';
import { pickedIds, pickersIn } from '../../kit/forms/remote-picker.ts';
import { linkLines } from '../../kit/forms/typed-lists.ts';
import { built } from '../../kit/markup.ts';
import { mergeFields } from '../../kit/sync/merge.ts';
import { clockEntry, clockText } from '../../kit/time/clock-display.ts';
import type { ContentEntry, ContentFields } from '../../records/content-records.ts';
import { editorFields } from './content-fields.ts';

type Values = Record<string, unknown>;

/** A venue without a draft has its guide beside the entry. */
export const loadedEntry = ({ entry, guide }: ContentEntry): ContentFields => ({ ...(guide && { guide }), ...entry });

/** Every field by its name: checkboxes as true or false, numbers as numbers, pickers as their ids. */
const valuesIn = (fields: Element): Values => {
  const values: Values = {};
  for (const control of controlsOf(fields)) {
    const { name, type, value } = control;
    if (name && type !== 'hidden')
      values[name] = isBox(control) ? control.checked : type === 'number' ? Number(value) : value;
  }
  for (const picker of pickersIn(fields)) {
    const ids = pickedIds(picker);
    values[picker.dataset.remotePicker as string] = picker.hasAttribute('data-single') ? (ids[0] ?? '') : ids;
  }
  return values;
};

/** The values whose names begin with `block` and a period, by the rest of their names. */
const under = (values: Values, block: string): Values =>
  Object.fromEntries(
    Object.entries(values).flatMap(([name, value]) =>
      name.startsWith(`${block}.`) ? [[name.slice(block.length + 1), value]] : [],
    ),
  );

/** In "doors 7:30, music 8:30", both are in the evening. With an "am", "pm" or "19:00", all is said. */
const timesIn = (typed: string): string => {
  if (/\d\s*[ap]\.?m\b|\b(?:0\d|1[3-9]|2[0-3]):/i.test(typed)) return typed;
  let last = '';
  return typed.replace(/\b\d\d?:[0-5]\d\b/g, (time) => {
    last = clockEntry(time, last, 240) || time;
    return last;
  });
};

/** The field shows a time in readable form. An unchanged one keeps its stored form, whatever that is. */
const storedTime = (typed: string, stored = ''): string =>
  typed === clockText(stored) ? stored : clockEntry(typed) || timesIn(typed);

/** The entries of each kind that differ from the plain field values. */
const blocks: Record<ContentEntry['kind'], (values: Values, record: ContentEntry) => Values> = {
  event: ({ time }, { entry }) => ({ time: storedTime(String(time), entry.time) }),
  venue: (values, { facts = [] }) => ({
    guide: Object.fromEntries(facts.map(([key]) => [key, under(values, `guide.${key}`)])),
  }),
  achievement: ({
    criteriaKind: kind,
    threshold,
    criterionEvent,
    contribution,
    artistCreditName,
    artistCreditUrl,
  }) => ({
    criteria: { kind, threshold, eventId: criterionEvent, contribution },
    artistCredit: { name: artistCreditName, url: artistCreditUrl },
  }),
  reward: (values, { entry }) => ({
    benefit: {
      cancellationRule: 'staff_review',
      ...entry.benefit,
      schema: 1,
      ...under(values, 'benefit'),
      fulfillmentOwnerId: values.fulfillmentOwner,
    },
  }),
  gallery: (values) => ({
    images: (values.images as string[]).map((id) => ({ id })),
    imageAlts: under(values, 'galleryAlt'),
  }),
  editorial: (values, { entry }) => ({
    editorial: {
      ...entry.editorial,
      ...under(values, 'editorial'),
      eventIds: values.editorialEvents,
      heroId: values.editorialHero,
      // A link without a label uses its address as the label.
      links: linkLines(String(values.editorialLinks)).map(({ label, url }) => ({ label: label || url, url })),
    },
  }),
};

const elsewhere = [
  ...['criteriaKind', 'contribution', 'threshold', 'artistCreditName', 'artistCreditUrl'],
  ...['editorialLinks', 'creditConsent'],
];

/** Values without a field are sent back as they were loaded. */
export const readEntry = (record: ContentEntry, fields: Element): ContentFields => {
  const values = valuesIn(fields);
  const plain = Object.entries(values).filter(([name]) => !name.includes('.') && !elsewhere.includes(name));
  return { ...loadedEntry(record), ...Object.fromEntries(plain), ...blocks[record.kind](values, record) };
};

const drawnAside = (record: ContentEntry, entry: ContentFields): Element =>
  built(editorFields(record, entry)).firstElementChild as Element;

/** The newest entry, with the changes made in the fields since `shown` was drawn. */
export const mergedEntry = (shown: ContentEntry, fields: Element, newest: ContentEntry): ContentFields =>
  mergeFields(readEntry(shown, drawnAside(shown, loadedEntry(shown))), readEntry(shown, fields), loadedEntry(newest));

/** Fills `entry` into the fields. Every changed field counts as typed, so it is still unsaved. */
export const enter = (record: ContentEntry, fields: Element, entry: ContentFields): void => {
  for (const [key, wanted] of controlsByKey(drawnAside(record, entry))) {
    // Find the control each time: picking a photo adds a field for its description.
    const control = controlsByKey(fields).get(key);
    if (!control || !isCarried(control) || control.hasAttribute('form')) continue;
    if (presentValue(control) === presentValue(wanted)) continue;
    setValue(control, presentValue(wanted));
    control.dispatchEvent(new CustomEvent('input', { bubbles: true, detail: fromRecord }));
  }
};

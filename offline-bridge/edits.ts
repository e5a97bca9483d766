/**
 * The two kinds of edit that can wait for the connection: which edits these are, how they are merged, and how they are
 * shown before they are sent.
 */

type Values = Record<string, unknown>;

export interface SheetEdit {
  revision: number;
  listingRevision: string;
  fields: Record<string, string>;
}

type PhaseValues = Values & { fields: Values };

export interface PhaseEdit {
  patch: { base: PhaseValues; changes: PhaseValues; rows?: object };
}

export type Edit = SheetEdit | PhaseEdit;

export interface OutboxItem {
  id: string;
  state: 'pending' | 'review';
  route: string;
  /** The show's id as it is written in the address. */
  show: string;
  data: Edit;
  /** For a Show Sheet: the value of each field before it was changed for the first time. */
  before?: Values;
  /**
   * Earlier versions of this edit that were sent without getting an answer. If the server has their values, they are
   * the member's own.
   */
  unanswered?: Edit[];
  title: string;
  at: number;
  error?: string;
}

/** The parts of a show's guide and production that the bridge needs. */
export interface Guide {
  sheetFacts?: Values;
  venues?: { id: string; name: string }[];
  steps?: (PhaseValues & { id: string })[];
  bookingManaged?: boolean;
  request?: unknown;
  dateApproval?: unknown;
}

export interface Production {
  rights?: { editProduction?: boolean };
  project?: { revision?: number };
  event?: Values;
  guide?: Guide;
}

const sheetFields = 'title age lineup description price date venueId doorsTime startTime endTime'.split(' ');
const onlineFields =
  'date preferredDates requestedVenueIds venueVision ticketUrl runOfShow postingSchedule guestlist packet'.split(' ');

const editAddress =
  /^\/workspace\/shows\/([^/]+)\/guide\/(sheet|proposal|assets|promo|structure|public|final|postshow)$/;

/** The show that an address belongs to, if saves to it can wait in the queue. */
export const editedShow = (route: string): string | undefined => editAddress.exec(route)?.[1];

const isRecord = (value: unknown): value is Values =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const isSheetBody = ({ requestDate, revision, listingRevision, fields }: Values): boolean =>
  requestDate !== true &&
  Number.isInteger(revision) &&
  typeof listingRevision === 'string' &&
  isRecord(fields) &&
  Object.keys(fields).length > 0 &&
  Object.entries(fields).every(([name, value]) => sheetFields.includes(name) && typeof value === 'string');

const isPhaseBody = ({ patch }: Values): boolean => {
  if (!isRecord(patch)) return false;
  const { base, changes, rows } = patch;
  return (
    isRecord(base) &&
    isRecord(base.fields) &&
    isRecord(changes) &&
    isRecord(changes.fields) &&
    !Object.keys(rows ?? {}).length &&
    Object.keys(changes).every((name) => ['fields', 'summary', 'links'].includes(name)) &&
    !Object.keys(changes.fields).some((name) => onlineFields.includes(name))
  );
};

/** The edit in a request's body, if it can wait in the queue. */
export const editIn = (route: string, body: unknown): Edit | undefined => {
  if (!editedShow(route) || !isRecord(body)) return undefined;
  if (route.endsWith('/sheet')) {
    const { revision, listingRevision, fields } = body;
    return isSheetBody(body) ? ({ revision, listingRevision, fields } as SheetEdit) : undefined;
  }
  return isPhaseBody(body) ? ({ patch: body.patch } as PhaseEdit) : undefined;
};

/** The fields and the report that a save of a Show Sheet or phase changes, whether or not it could wait. */
export const changesIn = (route: string, body: unknown): Edit | undefined => {
  if (!editedShow(route) || !isRecord(body)) return undefined;
  const { fields, patch } = body;
  if (route.endsWith('/sheet')) return isRecord(fields) ? (body as unknown as SheetEdit) : undefined;
  return isRecord(patch) && isRecord(patch.changes) ? ({ patch } as PhaseEdit) : undefined;
};

export const isPhase = (edit: Edit): edit is PhaseEdit => 'patch' in edit;

const overlaid = (below: PhaseValues, above: PhaseValues): PhaseValues => ({
  ...below,
  ...above,
  fields: { ...below.fields, ...above.fields },
});

/** Merges two edits. The newer values and the older starting values are kept. */
export const merged = (earlier: Edit | undefined, later: Edit): Edit => {
  if (!earlier) return later;
  if (!isPhase(earlier)) return { ...earlier, fields: { ...earlier.fields, ...(later as SheetEdit).fields } };
  const { base, changes } = (later as PhaseEdit).patch;
  return {
    patch: { base: overlaid(base, earlier.patch.base), changes: overlaid(earlier.patch.changes, changes), rows: {} },
  };
};

type Made = Pick<OutboxItem, 'route' | 'data'>;

export const stepOf = (guide: Guide | undefined, route: string) =>
  guide?.steps?.find(({ id }) => route.endsWith(`/${id}`));

/** Applies an edit to a stored copy of a show. */
export const applyEdit = (guide: Guide, event: Values | undefined, { route, data }: Made): void => {
  if (isPhase(data)) {
    const step = stepOf(guide, route);
    if (step) Object.assign(step, overlaid(step, data.patch.changes));
    return;
  }
  const { fields } = data;
  const venue = 'venueId' in fields && { venue: guide.venues?.find(({ id }) => id === fields.venueId)?.name ?? '' };
  const shown = Object.entries(fields).filter(([name]) => ['title', 'date', 'description', 'age'].includes(name));
  Object.assign(guide.sheetFacts ?? {}, fields, venue);
  Object.assign(event ?? {}, Object.fromEntries(shown), venue);
};

/** The server removes blanks around a text. */
const asSaved = (value: unknown): string | undefined =>
  JSON.stringify(typeof value === 'string' ? value.trim() : value);

/** Whether a record contains all values of `wanted`. */
export const hasValues = (record: Values | undefined, wanted: Values): boolean =>
  Object.entries(wanted).every(([name, value]) => asSaved(record?.[name]) === asSaved(value));

/** Whether a value on the server comes from an earlier version of this item that got no answer. */
export const isOwn = ({ unanswered = [] }: OutboxItem, saved: Values, inReport = false): boolean =>
  unanswered.some((edit) => {
    const sent = isPhase(edit) ? edit.patch.changes : edit;
    return hasValues(inReport ? { ...sent } : sent.fields, saved);
  });

/** Whether the server already has an edit, as only its answer may have been lost. */
export const isApplied = ({ guide }: Production, { route, data }: Made): boolean => {
  if (!isPhase(data)) return hasValues(guide?.sheetFacts, data.fields);
  const step = stepOf(guide, route);
  const { fields, ...report } = data.patch.changes;
  return Boolean(step && hasValues(step.fields, fields) && hasValues(step, report));
};

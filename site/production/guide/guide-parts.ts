/*
 * Holds the small building blocks that the guide's screens share: status badges, date ranges,
 * rights checks, readers of the guide's data, and the frame of its forms. The functions are pure
 * and take what they need from the view, the guide or a phase, so they can be called in any order.
 * The data attributes they write are a contract with the code that handles presses, sends forms
 * and applies live changes. It also defines the parts that load late, together with placeholders
 * of the same shape that stand in until their code has arrived.
 */
import { type Item, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { type ButtonOptions, button, formFrame, hint, stamp } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { GuidedView, GuidePhase, ShowGuide } from '../../records/production-records.ts';
import { phaseArchiveView } from '../shared/phase-rules.ts';

const statusNames: Record<string, string> = {
  draft: 'Working draft',
  submitted: 'Waiting for K.X',
  passed: 'Passed',
  revision: 'Changes requested',
  failed: 'Needs leadership decision',
  changed: 'Changed — review again',
};

/**
 * A status without an entry gives an empty string, not the raw status.
 */
export const statusName = (status: string): string => statusNames[status] ?? '';

/**
 * The attribute with the phase id lets the badge be found and updated later without a redraw.
 */
export const statusBadge = ({ id, status }: Pick<GuidePhase, 'id' | 'status'>): Markup =>
  stamp(status, statusName(status), {
    className: `guide-status guide-status-${status}`,
    attributes: html`data-live-phase-status="${id}"`,
  });

const phaseDate = (day: string, withYear = false): string => dayLabel(day, { as: withYear ? 'Mar 5, 2027' : 'Mar 5' });

/**
 * The year appears only on the start, and only if it differs from that of the end. From 2027-02-20
 * to 2027-03-05 gives `Feb 20 – Mar 5`; from 2026-12-28 it gives `Dec 28, 2026 – Mar 5`. A missing
 * or equal start leaves just the due date.
 */
export const range = ({ due, rangeStart }: Pick<GuidePhase, 'due' | 'rangeStart'>): string => {
  if (!due) return 'Dates not set';
  if (!rangeStart || rangeStart === due) return phaseDate(due);
  return `${phaseDate(rangeStart, rangeStart.slice(0, 4) !== due.slice(0, 4))} – ${phaseDate(due)}`;
};

export const mayEdit = ({ rights }: GuidedView): boolean => Boolean(rights.editProduction || rights.admin);

/** Whether the show is cancelled, removed or over, so that no decisions about it are left. */
export const isSettled = (guide: ShowGuide): boolean => phaseArchiveView(guide, 'proposal');

/**
 * All conditions must hold: the right to decide, the proposal phase, a guide in the `phase-one`
 * mode, and a request that is still open.
 */
export const awaitsDateDecision = ({ guide, rights }: GuidedView, phase: string): boolean =>
  Boolean(rights.admin || rights.dateReview) &&
  phase === 'proposal' &&
  guide.dateRequestMode === 'phase-one' &&
  guide.dateApproval.status === 'requested';

/**
 * Falls back to an empty object, so callers can read a field without checking that the proposal
 * exists.
 */
export const proposalOf = ({ steps }: ShowGuide): GuidePhase['fields'] =>
  steps.find(({ id }) => id === 'proposal')?.fields ?? {};

/**
 * Gives an empty list for anything that is not an array. The item type is the caller's claim; the
 * items themselves are not checked.
 */
export const listOf = <Item = string>(value: unknown): Item[] => (Array.isArray(value) ? value : []);

/** The date that was granted; empty until then. */
export const approvedDate = ({ dateApproval }: ShowGuide): string =>
  dateApproval.status === 'approved' ? dateApproval.date : '';

/**
 * The caller's attributes are added to the action attribute and do not replace it, so extra data
 * such as a phase id can go along.
 */
export const actionButton = (verb: string, label: Value, { attributes, ...options }: ButtonOptions = {}): Markup =>
  button(label, { ...options, attributes: html`data-guide-action="${verb}" ${attributes}` });

/** A choice list that begins with "Choose…". */
export const chooser = (name: string, label: string, items: readonly Item[], value = '', extra?: Markup): Markup =>
  select(name, label, [['', 'Choose…'], ...items], value, extra);

export const formHead = (title: string, help: string): Markup =>
  html`<div class="stack tight"><h3>${title}</h3>${hint(help)}</div>`;

interface FormOptions {
  /**
   * Written to the form as `data-phase`, from which `sendGuideForm` fills the path of the request.
   */
  phase?: string;
  boxed?: boolean;
  hidden?: boolean;
  attributes?: Markup;
}

/** The frame of every form in the guide, except a phase's own form. */
export const guideForm = (kind: string, body: Value, actions: Value, options: FormOptions = {}): Markup => {
  const { phase, boxed = false, hidden } = options;
  // The key joins kind and phase, so that forms of one kind for different phases can be told
  // apart.
  const attributes = html`data-guide-form="${kind}" data-key="guide-${kind}-${phase}" ${phase && html`data-phase="${phase}"`} ${hidden && html`hidden`} ${options.attributes}`;
  return formFrame({ body, actions, boxed, attributes });
};

export const liveHeader = html`<div class="guide-live" role="group" aria-label="Shared editing"><span role="status" data-live-status>Connecting…</span> <span data-live-people></span></div>`;

/** The parts inside folds or far below. Their code loads after the first drawing. */
export type LateParts = Record<'tools' | 'support', (view: GuidedView, phase: GuidePhase) => Markup>;

/**
 * Ignores the view and the phase and returns a hidden marker that names the awaited part.
 */
const awaited = (name: keyof LateParts) => () => html`<div data-guide-awaits="${name}" hidden></div>`;

/**
 * Fits the type of the real parts, so `guideMarkup` can draw the page before they are loaded.
 */
export const awaitedParts: LateParts = { tools: awaited('tools'), support: awaited('support') };

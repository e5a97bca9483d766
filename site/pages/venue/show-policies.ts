/** The policies for one show: the venue's facts, and the exceptions made for its date. */
import { path } from '../../kit/answers.ts';
import { forgetTyping, hasTyping, mayDropTyping } from '../../kit/forms/typing.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/folds.ts';
import { queryOf } from '../../kit/return-links.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { ShowPolicyView } from '../../records/venue-records.ts';
import { latePanel } from '../shared/late-panel.ts';
import { factValue, mapLink, provenance } from '../shared/venue-facts.ts';
import { factList, factRow, locationOf } from './fact-rows.ts';

const venueLines = ({ venue }: ShowPolicyView): Markup =>
  venue
    ? html`<a class="pill" href="${path`#/venue/${venue.id}`}">${venue.name}</a>${locationOf(
        venue,
        venue.address && mapLink(venue.address),
        {
          area: 'General area unconfirmed',
          instructions: 'Exact-location release instructions are unconfirmed. Contact the organizer for this show.',
          address: 'Public address unconfirmed.',
        },
      )}`
    : html`<p>Venue not confirmed. Unknown policies stay unknown.</p>`;

const originOf = ({ key, venue, show }: ShowPolicyView['facts'][number]): string => {
  if (key === 'age') return `This show’s age restriction; venue default: ${factValue(venue)}`;
  return show ? `Show-specific exception · ${provenance(show)}` : `Venue default · ${provenance(venue)}`;
};

const askedRequest = (): string => queryOf(location.hash).get('arrivalRequest') ?? '';

/** Opens an arrival request and gives it the focus. */
const turnTo = (holder: HTMLElement | undefined, id: string): HTMLElement | undefined => {
  const block = holder?.querySelector<HTMLDetailsElement>(`[data-arrival-receipt="${CSS.escape(id)}"]`);
  if (!block) return undefined;
  unfold(block);
  block.querySelector('summary')?.focus({ preventScroll: true });
  return block;
};

export type ShowPoliciesPanel = ReturnType<typeof createShowPolicies>;

export const createShowPolicies = ({ api }: Pick<ScreenHelpers, 'api'>) => {
  /** Loaded only for the few who can change something. */
  let forms: typeof import('./policy-forms.ts') | undefined;

  const panel = latePanel<ShowPolicyView>({
    async load(show) {
      const view = await api<ShowPolicyView>(path`/venue-guides/show/${show}`);
      if (view.canEdit || view.arrival) forms ??= await import('./policy-forms.ts');
      return view;
    },
    markup: (view, show) => html`<div class="show-policies" data-venue-show="${show}">
      <h2>Venue guide & show policies</h2>
      ${venueLines(view)}
      ${factList(view.facts.map((fact) => factRow(fact.label, fact.effective, originOf(fact))))}
      ${forms?.arrivalSection(view)}
      ${view.canEdit && forms?.showForm(view)}
      <button type="button" class="text-button" data-venue-show-reload>Reload current venue policies</button>
    </div>`,
    placed: (holder) => forms?.offerStates(holder),
    failed: (hasSlot) =>
      html`<p class="form-error" role="alert">Venue policies could not load.</p>${hasSlot && html`<button type="button" class="pill">Retry venue policies</button>`}`,
  });

  return {
    leave: panel.stop,
    async mountShow(root: HTMLElement, show: string): Promise<void> {
      const holder = await panel.mount(root, show, root.querySelector<HTMLElement>('[data-event-practical]'));
      turnTo(holder, askedRequest())?.scrollIntoView({ block: 'start', behavior: 'instant' });
    },
    /** Reads the panel again, and opens `request` in it. */
    async reload(request = ''): Promise<void> {
      turnTo(await panel.reload(), request);
    },
    async pressReload(button: HTMLElement): Promise<void> {
      const typed = [...(button.parentElement?.querySelectorAll('[data-venue-form="show"]') ?? [])].filter(hasTyping);
      if (!mayDropTyping(typed, 'Reload current policies and discard unsaved exception edits?')) return;
      await panel.reload(() => typed.forEach(forgetTyping));
    },
  };
};

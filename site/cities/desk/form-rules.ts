/** Special rules for the staff desk's forms, by path: the body, the server path, and the next page. */
import { path } from '../../kit/answers.ts';
import type { ListedIn } from '../../kit/forms/form-sender.ts';
import { type Conversion, is, list, type PathRule, type Post } from '../../kit/forms/path-form.ts';
import { unfold } from '../../kit/page/folds.ts';
import type { StaffPlace } from '../shared/staff-tool.ts';

/** All ticked values, if the form has such a field, so that an empty list is sent too. */
const every: Conversion = (name, post) => (post.form.elements.namedItem(name) ? list(name, post) : undefined);

/**
 * Whether a checkbox is ticked, but only for forms with the marker field: other forms leave the stored choice
 * unchanged.
 */
const tickedWith =
  (marker: string): Conversion =>
  (name, { data }) =>
    data.has(marker) ? data.has(name) : undefined;

/**
 * An action that is not listed here finds nothing, and the general "Saved." stays.
 */
const vendorMessages = new Map([
  ['confirm', 'Vendor confirmed.'],
  ['requirements', 'Requirements saved.'],
  ['assign', 'Setup saved.'],
  ['share', 'Setup card marked shared.'],
  ['place', 'Booth assigned.'],
  ['directory', 'Vendor directory saved.'],
  ['layout', 'Booth map saved.'],
  ['apply-preset', 'Venue preset applied.'],
  ['save-preset', 'Venue preset saved.'],
  ['undo-arrival', 'Arrival undone.'],
  ['acknowledge', 'Setup acknowledged.'],
  ['arrival', 'Vendor arrival logged.'],
  ['cancel', 'Vendor slot cancelled.'],
]);

/**
 * An offer without an owner has only added the vendor, so its message differs. A form without an
 * action looks up the word "undefined" and gets no message of its own.
 */
const vendorMessage = ({ body: { action, owner } }: Post): string | undefined => {
  if (action === 'offer') return owner ? 'Vendor offer sent.' : 'Vendor added.';
  return vendorMessages.get(String(action));
};

const nextVendorStep = new Map([
  ['confirm', 'setup'],
  ['requirements', 'requirements'],
]);

/** Moves to the vendor's card, where the work continues. */
const focusVendor = ({ body }: Post, answer: Record<string, unknown>): void => {
  const cards = [...document.querySelectorAll<HTMLElement>('[data-vendor-id]')];
  // A vendor that has just been added has no id in the form, so the answer's id finds the card.
  const card = cards.find(({ dataset }) => dataset.vendorId === (body.id || answer.id));
  if (!card) return;
  // For an action without a next step the map gives undefined, which no step's attribute can
  // equal, so the card itself is used.
  const step = [...card.querySelectorAll<HTMLElement>('[data-vendor-step]')].find(
    ({ dataset }) => dataset.vendorStep === nextVendorStep.get(String(body.action)),
  );
  // Unfolding comes first, because an element inside a closed fold cannot take the focus.
  unfold(step ?? card);
  const target = step?.querySelector('summary') ?? card.querySelector('h3');
  // A heading takes the focus from a script only if it has a tab index; -1 keeps it out of the Tab
  // order.
  if (target && !step) target.tabIndex = -1;
  target?.focus({ preventScroll: true });
  card.scrollIntoView({ block: 'nearest' });
  // An open card may be higher than the window.
  target?.scrollIntoView({ block: 'nearest' });
};

/**
 * A change to a stored incident keeps the general message. For a new one the band is checked
 * first, so a report with both a band and a staff member gets the band's text.
 */
const incidentMessage = ({ body: { id, bandId, staffId } }: Post): string | undefined => {
  if (id) return undefined;
  if (bandId) return 'Incident reported. Band reliability updated.';
  return staffId ? 'Staff incident sent to Operations for review.' : 'Private incident report received.';
};

const showPlans = '#/work/staff/show-plans';

const showDrafts: ListedIn = ['the drafts under Shows', '#/work/shows?kind=draft'];

const isRouting = (post: Post, action: string) => post.path === '/routing' && post.body.action === action;

/**
 * These rules write to the `routing` object that the desk keeps between visits, so a plan stored
 * here is still there when the page is drawn again.
 */
const routingRules = ({ shell: { api }, routing }: StaffPlace): PathRule[] => {
  const post = (body: unknown) => api('/workspace/staff/routing', 'POST', body);
  return [
    {
      when: '/routing',
      async send({ body, requestId }) {
        const answer = await post({ ...body, requestId });
        // A draft leads to another page, and without an earlier comparison there is nothing to
        // repeat.
        if (body.action === 'draft' || !routing.query) return answer;
        // The write has succeeded, even if the comparison cannot be repeated. An outdated plan is not shown.
        routing.plan = await post(routing.query).catch(() => undefined);
        return answer;
      },
    },
    {
      when: (sent) => isRouting(sent, 'compare'),
      fields: { artistIds: list },
      // The plan is awaited before anything is assigned, so a refused comparison leaves the old
      // plan and query in place. The query is kept so that the rule above can repeat it after
      // another write.
      send: async ({ body }) => Object.assign(routing, { plan: await post(body), query: body }),
      message: '',
    },
    {
      when: (sent) => isRouting(sent, 'draft'),
      next: (_, { eventId }) => path`#/production/${String(eventId)}`,
      listedIn: showDrafts,
      message: '',
    },
  ];
};

/**
 * The rules go from general to particular, and several may apply to one form. A later message
 * replaces an earlier one, while undefined leaves it: a gear form ends with "Saved.", a deleted
 * show with "Show deleted.".
 */
export const formRules = (place: StaffPlace): PathRule[] => [
  {
    fields: {
      evidence: every,
      photoIds: every,
      taskIds: every,
      // The id drawn into the form gives way to the id of this request, so two entries from the
      // same drawn form count as two.
      operationId: (name, { body, requestId }) => (name in body ? requestId : undefined),
    },
    // On the manage tab the form's own path is ignored: for show x the post goes to
    // /workspace/shows/x/manage.
    to: (post) =>
      place.tab === 'manage' ? path`/workspace/shows/${place.show}/manage` : `/workspace/staff${post.path}`,
    message: 'Saved.',
  },
  { when: '*/audit', fields: { immediate: is('1') } },
  {
    when: '*/incidents',
    fields: {
      sensitive: is('1'),
      communicated: is('1'),
      scoreVoided: tickedWith('scoreControls'),
      staffScoreApproved: tickedWith('staffScoreControls'),
    },
    message: incidentMessage,
  },
  { when: '/gear', fields: { active: (name, { body }) => body[name] !== 'false' } },
  { when: '*/vendor-logistics', message: vendorMessage, success: true, drawn: focusVendor },
  {
    when: '/show-plans',
    next: (_, { eventId }) => Boolean(eventId) && path`#/production/${String(eventId)}/proposal`,
    message: (_, { eventId }) => (eventId ? '' : undefined),
    listedIn: showDrafts,
  },
  {
    when: '*/save-plan',
    next: () => showPlans,
    listedIn: ['Reusable show plans', showPlans],
    message: '',
  },
  ...routingRules(place),
  {
    next: (_, { deleted }) => Boolean(deleted) && '#/work',
    message: (_, { deleted }) => (deleted ? 'Show deleted.' : undefined),
  },
];

/** First steps for new members: the checklist of "Getting started", and the three next steps on Today. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { panel, recordRow } from '../../kit/parts.ts';
import { deviceStore } from '../../kit/sync/device-store.ts';

interface Starter {
  assignable: readonly { id: string }[];
  canStart?: boolean;
  flyerAssignments?: unknown;
  vendorDeskTab?: unknown;
  role?: string;
}

/**
 * The key is what is stored for a ticked step, so a renamed key loses the ticks members have
 * already set.
 */
type StartStep = readonly [key: string, title: string, detail: string, href: string];

/**
 * Only the first assignable show is used, for the link to its sheet. Without one, the two steps
 * that need a show are left out.
 */
const startSteps = ({ assignable: [show], canStart, flyerAssignments, vendorDeskTab, role }: Starter): StartStep[] => {
  // The first value of each row decides whether the step is shown; any truthy value will do, be it
  // a show, a flag or a list.
  const steps: [shown: unknown, ...StartStep][] = [
    [true, 'shows', 'Find your show', 'Check the date and where it’s happening.', '#/work'],
    [
      show,
      'sheet',
      'Open a Show Sheet',
      'Check the Run of Show and who owns the next step.',
      path`#/work/show/${show?.id ?? ''}/sheet`,
    ],
    [show, 'coverage', 'Check coverage', 'See which roles still need someone.', '#/work/staff/coverage'],
    [true, 'offers', 'Check your offers', 'Accept or decline any shift waiting for you.', '#/work/partners/offers'],
    [true, 'availability', 'Set your availability', 'Block dates you can’t work.', '#/work/partners/availability'],
    [true, 'tasks', 'Open My Tasks', 'Check the deadline and complete the action in Next Step.', '#/work/assignments'],
    [
      canStart,
      'planner',
      'Open the Booking Planner',
      'Check dates and venue conflicts or start a show request.',
      '#/work/flow/month',
    ],
    [
      flyerAssignments,
      'flyers',
      'Open My flyers',
      'Read your commissions and submit artwork.',
      '#/work/flyer-assignments',
    ],
    [
      vendorDeskTab,
      'vendors',
      'Open Vendor Desk',
      'Confirm vendors and coordinate booth setup.',
      '#/work/staff/vendors',
    ],
    [
      role === 'Admin',
      'reviews',
      'Review pending work',
      'Decide what’s ready or what needs a revision.',
      '#/work/approvals',
    ],
  ];
  // Takes the condition off again. The step is wrapped in an array because `flatMap` flattens one
  // level, which would otherwise scatter its four parts.
  return steps.flatMap(([shown, ...step]) => (shown ? [step] : []));
};

/**
 * Serves both as the name of the store and as the prefix of the `data-crew-start` attribute, from
 * which `mountFirstFive` reads the member.
 */
const storeName = 'kx-crew-start';
const ticks = deviceStore<string[]>(storeName, { is: Array.isArray });

/**
 * Draws the boxes already ticked, but leaves the count empty and the bar at 0. `mountFirstFive`
 * fills them in, so it has to run once this markup is in the document.
 */
export const firstFive = (view: Starter, userId: string): Markup => {
  const done = ticks.get(userId) ?? [];
  const steps = startSteps(view);
  const rows = steps.map(([key, title, detail, href]) =>
    recordRow({
      title,
      href,
      line: detail,
      actions: html`<label class="checkbox-line">
        <input type="checkbox" data-start-step="${key}" ${done.includes(key) && html`checked`}>
        <span>Done<span class="sr-only"> with ${title}</span></span>
      </label>`,
    }),
  );
  return panel(
    'Start with your workflows',
    html`<div class="meter stack tight">
        <p role="status" data-start-progress></p>
        <progress class="thin" max="${steps.length}" value="0" aria-label="Getting started progress"></progress>
      </div>
      <ol class="record-list one-button">${rows}</ol>`,
    { attributes: html`data-crew-start="${storeName}:${userId}"` },
  );
};

/**
 * Does nothing if the checklist is not under `root`.
 */
export const mountFirstFive = (root: ParentNode, signal: AbortSignal): void => {
  const list = root.querySelector<HTMLElement>('[data-crew-start]');
  const bar = list?.querySelector('progress');
  const line = list?.querySelector('[data-start-progress]');
  if (!list || !bar || !line) return;
  // Updates the bar and the line from the boxes themselves and returns the ticked keys, so what is
  // shown and what is stored come from the same reading.
  const count = (): string[] => {
    const done = [...list.querySelectorAll<HTMLElement>('[data-start-step]:checked')];
    bar.value = done.length;
    line.textContent = `${done.length} of ${bar.max} complete`;
    return done.map(({ dataset }) => dataset.startStep as string);
  };
  // Only shows the state and stores nothing. Ticks of steps no longer offered therefore stay in
  // the store until the member next changes a box.
  count();
  // Cuts off the store's name and the colon: "kx-crew-start:ana" gives "ana". Cutting by length
  // keeps an id whole even if it has a colon itself.
  const member = (list.dataset.crewStart as string).slice(storeName.length + 1);
  // The change events of the boxes bubble up to the list, so one listener is enough; aborting
  // `signal` removes it.
  list.addEventListener('change', () => ticks.set(member, count()), { signal });
};

/* ---- Do next ---- */

interface Entry {
  href?: string | null;
  title: string;
  due?: string | null;
  blockers?: readonly unknown[];
  status?: string;
  reason?: string | null;
  type?: string | null;
}

type Lists = Record<'urgent' | 'mine' | 'gaps' | 'review', readonly Entry[]>;

/**
 * The reason replaces any the entry had. A lower rank is more urgent.
 */
export type PriorityItem<Item extends Entry = Entry> = Item & { reason: string; rank: number };

/**
 * Expects an entry that is due today or earlier, as picked by `todayPriorities`; any date other
 * than today is thus taken as past.
 */
const whyDue = ({ blockers, due }: Entry, today: string): string => {
  if (blockers?.length) return `A prerequisite is blocking work due ${due === today ? 'today' : 'already'}`;
  return due === today ? 'Your deadline is today' : 'Your deadline has passed';
};

const whyOpen = ({ status, due }: Entry): string =>
  status === 'offered' ? 'Someone is waiting for your reply' : due ? 'Coming up this week' : 'Open assignment';

/** At most three, the most urgent first. */
export const todayPriorities = <View extends Lists & { today: string }>(
  view: View,
): PriorityItem<View[keyof Lists][number]>[] => {
  const { today } = view;
  // The position in this list is the rank, so moving a line changes what comes first. `mine` is
  // used twice: due work at rank 1, then all of it at rank 4, where the entries already listed
  // drop out by their link. Dates are compared as text, which works for the form 2027-01-02.
  const ranks: [readonly Entry[], (entry: Entry) => string][] = [
    [view.urgent, () => 'Urgent show-day change'],
    [view.mine.filter(({ due }) => due && due <= today), (entry) => whyDue(entry, today)],
    [view.gaps, ({ reason }) => reason || 'Coverage is missing on a show this week'],
    [
      view.review,
      ({ type }) => (type ? `${type} needs a decision before work can move on` : 'Waiting for your decision'),
    ],
    [view.mine, whyOpen],
  ];
  const seen = new Set<string>();
  // Sorting comes before the removal of duplicates, so the most urgent copy of a link is the one
  // kept, with its reason. Entries without a date sort last within their rank through "9999".
  // `seen.add` returns the set, which is truthy, so a new link passes. The cut to three comes
  // last, or duplicates and entries without a link would use up places.
  return ranks
    .flatMap(([entries, why], rank) => entries.map((entry) => ({ ...entry, reason: why(entry), rank })))
    .sort((a, b) => a.rank - b.rank || (a.due || '9999').localeCompare(b.due || '9999'))
    .filter(({ href }) => href && !seen.has(href) && seen.add(href))
    .slice(0, 3);
};

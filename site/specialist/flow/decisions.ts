/** Every approval that waits for the member: decided in place, in a batch, or on its own page. */
import { box, input } from '../../kit/forms/form-controls.ts';
import { narrow } from '../../kit/forms/narrow.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { followSearch, standsOpen } from '../../kit/page/search-folds.ts';
import { isPastDue } from '../../kit/parts/due-words.ts';
import { factLine } from '../../kit/parts/fact-columns.ts';
import {
  actions,
  emptyLine,
  facts,
  fold,
  foldList,
  formGrid,
  hint,
  linkButton,
  panel,
  section,
  toned,
} from '../../kit/parts.ts';
import type { Decisions, PendingDecision } from '../../records/flow-records.ts';
import { decisionLabels } from '../shared/flow-words.ts';
import { card, choice, dateLabel, form, muted, words } from './flow-forms.ts';
import type { FlowTool } from './tools.ts';

const decide = ({ kind, id, revision }: PendingDecision, fields: Value): Markup =>
  form('decisions', [formGrid(fields), words('note', 'Decision note', { optional: true })], `Record ${kind} decision`, {
    data: { decision: kind, id, revision },
  });

const dateCard = (item: PendingDecision, venues: Decisions['venues']): Value => {
  const { dates = [], venueIds = [] } = item;
  const isRequested = ({ id }: { id: string }) => venueIds.includes(id);
  const places = [
    ['', 'Keep current choice'] as const,
    ...venues.filter(isRequested).map(({ id, name }) => [id, `${name} · requested`] as const),
    ...venues.filter((venue) => !isRequested(venue)).map(({ id, name }) => [id, name] as const),
  ];
  const fields = [
    choice(
      'date',
      'Requested date',
      dates.map((date) => [date, dateLabel(date)]),
    ),
    choice('venueId', 'Venue', places),
    choice('status', 'Decision', { approved: 'Approve', declined: 'Decline' }),
  ];
  return dates.length > 0 && card('Decide here', decide(item, fields));
};

const phaseDecisions = {
  passed: 'Pass',
  revision: 'Request changes',
  proof_required: 'Send back and require proof',
  failed: 'Fail',
};

/** Who decides most of them: named once for the list, and in a row only where it is somebody else. */
const usualOwner = (items: readonly PendingDecision[]): string => {
  const owners = items.map(({ owner }) => owner);
  const count = (name: string) => owners.filter((owner) => owner === name).length;
  const [most = ''] = owners.toSorted((one, other) => count(other) - count(one));
  return count(most) > 1 ? most : '';
};

interface Around {
  venues: Decisions['venues'];
  usual: string;
  /** Its show is named above it. */
  ofShow: boolean;
}

const record = (item: PendingDecision, { venues, usual, ofShow }: Around): Markup => {
  const { id, kind, title, show, when, by, owner, blocks, detail, href, revision, bulk } = item;
  const label = decisionLabels[kind];
  return html`<li class="flow-decision" data-id="${id}" data-flow-row="${[show, title, owner, by, label].join(' ').toLowerCase()}">
    <div class="flow-decision-words">
      <h3>${title}</h3>
      ${muted(factLine(label, !ofShow && show, by))}
    </div>
    <p class="flow-decision-due">${isPastDue(when) ? toned('stopped', dateLabel(when)) : dateLabel(when)}</p>
    <div class="stack tight">${facts([owner !== usual && ['Decision owner', owner], ['Holding up', blocks]])}${muted(detail)}</div>
    ${actions([
      linkButton(href, 'Open decision', { small: true }),
      bulk &&
        html`<div data-decision-item="${kind}" data-revision="${revision}">${box('batch', `Include in ${label.toLowerCase()} batch`, id)}</div>`,
    ])}
    ${kind === 'date' && dateCard(item, venues)}
    ${kind === 'phase' && card('Record decision', decide(item, choice('status', 'Decision', phaseDecisions)))}
  </li>`;
};

/** By show, the one with the most urgent decision first. */
const byShow = ({ items, venues }: Decisions): Markup => {
  const shows = [...Map.groupBy(items, ({ show }) => show || 'Other work')];
  const ofShow = shows.length > 1;
  const list = (some: readonly PendingDecision[], usual: string) =>
    html`<ul class="flow-decisions">${some.map((item) => record(item, { venues, usual, ofShow }))}</ul>`;
  const ownerLine = (usual: string) => usual && `Decision owner: ${usual}`;
  if (!ofShow) {
    const usual = usualOwner(items);
    return html`${usual && hint(ownerLine(usual))}${list(items, usual)}`;
  }
  return foldList(
    shows.map(([show, some], at) => {
      const usual = usualOwner(some);
      return fold(show, list(some, usual), {
        line: ownerLine(usual),
        due: some.length,
        open: at === 0,
        attributes: html`data-flow-show="${show}"`,
      });
    }),
  );
};

const foldsIn = (root: ParentNode): HTMLDetailsElement[] => [
  ...root.querySelectorAll<HTMLDetailsElement>('[data-flow-show]'),
];

const isBatch = ({ dataset }: HTMLFormElement): boolean => dataset.flowMode === 'decisions';

const batchItems = (root: ParentNode): HTMLElement[] => [
  ...root.querySelectorAll<HTMLElement>('[data-decision-item]:has(:checked)'),
];

const boxOf = (item: HTMLElement) => item.querySelector('input') as HTMLInputElement;

/** The search stays over a redraw, and so do the open shows and a tick whose decision is still the one that was reviewed. */
const carryChoices = (before: HTMLElement, surface: HTMLElement): void => {
  const [old, search] = [before, surface].map((root) => root.querySelector<HTMLInputElement>('[data-flow-search]'));
  if (old && search) search.value = old.value;
  const opened = new Map(foldsIn(before).map((show) => [show.dataset.flowShow, standsOpen(show)]));
  for (const show of foldsIn(surface)) show.open = opened.get(show.dataset.flowShow) ?? show.open;
  const reviewed = new Map(batchItems(before).map((item) => [boxOf(item).value, item.dataset.revision]));
  for (const item of surface.querySelectorAll<HTMLElement>('[data-decision-item]'))
    boxOf(item).checked = reviewed.get(boxOf(item).value) === item.dataset.revision;
};

export const decisions: FlowTool<Decisions> = {
  draw(answer) {
    const { items } = answer;
    return items.length
      ? section(
          'Waiting on a decision',
          [
            byShow(answer),
            emptyLine('No matching records.', { attributes: html`data-flow-none hidden` }),
            hint(html`Crew who accepted, applied or reported back are in <a href="#/work/approvals">Reviews</a>.`),
            items.some(({ bulk }) => bulk) &&
              form(
                'decisions',
                [
                  hint('Batch approval is available for promotion or general tasks of the same type.'),
                  html`<p role="status" data-flow-ticked></p>`,
                ],
                'Approve selected decisions',
                { mode: 'decisions' },
              ),
          ],
          {
            count: items.length,
            actions: input(
              '',
              'Find a decision',
              '',
              'search',
              html`data-flow-search placeholder="Show, person, or decision"`,
            ),
          },
        )
      : panel('You’re caught up', muted('Pending decisions for your shows will appear here.'));
  },
  mount({ surface, signal, before }) {
    if (before) carryChoices(before, surface);
    const search = surface.querySelector<HTMLInputElement>('[data-flow-search]');
    const rows = [...surface.querySelectorAll<HTMLElement>('[data-flow-row]')];
    const find = (): void => {
      const isAny = narrow(rows, search?.value, ({ dataset }) => dataset.flowRow);
      surface.querySelector('[data-flow-none]')?.toggleAttribute('hidden', isAny);
      surface.querySelector('.head-count')?.replaceChildren(String(rows.filter(({ hidden }) => !hidden).length));
      for (const show of foldsIn(surface)) followSearch(show, '[data-flow-row]', Boolean(search?.value.trim()));
    };
    /** The batch stays in view while it is put together. It also counts the ticks that the search hides. */
    const count = (): void => {
      const line = surface.querySelector('[data-flow-ticked]');
      const { length } = batchItems(surface);
      if (line) line.textContent = length ? `${length} selected` : '';
      line?.closest('form')?.classList.toggle('action-bar', length > 0);
    };
    search?.addEventListener('input', find, { signal });
    surface.addEventListener('change', count, { signal });
    find();
    count();
  },
  body(sent) {
    if (!isBatch(sent)) return {};
    const items = batchItems(document).map((item) => ({ id: boxOf(item).value, revision: item.dataset.revision }));
    if (!items.length) throw new Error('Select the decisions you reviewed.');
    return { items };
  },
  saved: ({ saved }, sent) => isBatch(sent) && { message: `${saved} decisions approved.`, approval: true },
};

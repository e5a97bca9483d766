/** The page of one production: its guide, its assignments and its tools. */
import { path } from '../../kit/answers.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { deskHead, facts, fold, panel, recordList, recordRow } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ProductionView } from '../../records/production-records.ts';
import { mountPriority } from '../shared/show-priority.ts';
import { mountTaskList, taskDatabase } from '../task-list/task-list.ts';
import type { DrawPage } from '../workspace/work-page.ts';
import { productionTools, toolActions } from './production-tools.ts';

const dateCaptions: Record<string, string> = { approved: 'Approved date', draft: 'Preferred date' };

const venueOf = ({ event, record, guide }: ProductionView): string => {
  const chosen = guide?.venues.filter(({ id }) => guide.request.venueIds.includes(id)) ?? [];
  const requested = chosen.map(({ name }) => name).join(' · ') || record.requestedVenue;
  return event.venue || (requested ? `${requested} (requested)` : 'Awaiting decision');
};

const whenAndWhere = (view: ProductionView): Markup => {
  const { event, record } = view;
  const caption = event.published ? 'Published date' : (dateCaptions[record.dateStatus] ?? 'Requested date');
  return fold(
    'Show date, venue & time',
    facts([
      [caption, dayLabel(event.date, { empty: 'Not set' })],
      ['Venue', venueOf(view)],
      ['Show start', clockText(event.time) || 'Awaiting confirmation'],
    ]),
  );
};

const onRecord = ({ tasks }: ProductionView): Markup =>
  panel(
    'Assignments on record',
    recordList(
      tasks.map(({ id, title }) => recordRow({ title, href: path`#/assignment/${id}` })),
      { empty: 'No assignments on record.' },
    ),
  );

/** `section` is a phase of the guide, or `access`. */
export const productionPage =
  (section?: string): DrawPage<ProductionView> =>
  async (view, context) => {
    const { event, tasks, rights } = view;
    const guide = await context.guide();
    guide.select(view, section);
    await guide.prepare();
    const list = { member: context.userId(), scope: event.id, title: 'Assignments', canAssign: rights.assign };
    const tools = () =>
      fold('Production tools, assignments + access', productionTools(view), {
        open: section === 'access',
        attributes: html`data-work-access`,
      });
    return {
      body: [
        deskHead({ title: event.title }),
        whenAndWhere(view),
        guide.markup(view),
        guide.isArchive(view) ? onRecord(view) : [taskDatabase(tasks, list), tools()],
      ],
      production: view,
      ...toolActions(view, context),
      mount(page, signal) {
        mountTaskList(page, tasks, list, signal);
        mountPriority(page, view, context, signal);
      },
    };
  };

/** The instructions of each crew role, published in versions that their recipients acknowledge. */
import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffPlace, StaffTool } from '../../cities/shared/staff-tool.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { actions, asTyped, dotted, emptyLine, type Fact, facts, fold, foldList, note, panel } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { BriefsView, BriefVersion, CrewBrief } from '../../records/preparation-records.ts';
import { crewRoleName } from '../../staffing/shared/crew-roles.ts';
import { briefTitles } from '../shared/brief-roles.ts';
import { datedLines } from '../shared/schedule-lines.ts';
import { shortInstant } from '../shared/staff-page-parts.ts';

/**
 * Draws the published version and the earlier ones alike. Everything is read from the version
 * passed in, so an old version keeps showing its own date, venue and calls after the show has
 * changed. A call without instructions gets a sentence, so its role and time still have a text
 * beside them.
 */
const details = (brief: BriefVersion): Value =>
  facts([
    ['Show', dotted(dayLabel(brief.date), clockText(brief.time), brief.venue)],
    ['Load-in', brief.loadIn],
    ['Parking', brief.parking],
    ['Capacity', brief.capacity],
    ['Gear', brief.gear],
    ['Role notes', brief.note && asTyped(brief.note)],
    ...brief.calls.map(
      ({ role, date, call, instructions }): Fact => [
        dotted(crewRoleName(role), dayLabel(date), clockText(call)),
        asTyped(instructions || 'No further instructions.'),
      ],
    ),
    ['Run of show', datedLines(brief.schedule.map((line) => ['', clockText(line)]))],
  ]);

/**
 * The part for those who manage the show. The form to publish needs at least one recipient, while
 * the counts and earlier versions are shown without any. The notes start from the current version,
 * and the role and revision travel along as hidden values.
 */
const forManagers = (row: CrewBrief, { show }: StaffPlace): Value => {
  const { role, revision, brief, recipientCount = 0, waiting = [], versionHistory = [] } = row;
  // The history is reversed for display, last entry first. `toReversed` makes a copy, so the
  // loaded view keeps its order when it is drawn again.
  return [
    facts([
      ['Current recipients', recipientCount],
      ['Waiting for acknowledgment', waiting.join(', ')],
    ]),
    recipientCount > 0 &&
      kit.form(
        kit.showPath(show, 'briefs'),
        kit.area('note', `Notes for ${briefTitles[role]}`, brief?.note, 3000),
        brief ? 'Publish next version' : 'Publish brief',
        { role, revision, action: 'publish' },
      ),
    foldList(
      versionHistory
        .toReversed()
        .map((one) => kit.sub(`Version ${one.version} · ${shortInstant(one.publishedAt)}`, details(one))),
    ),
  ];
};

/**
 * One role's brief, for recipients and managers together. Being a recipient and managing are
 * tested separately, so one person can get both the acknowledgment and the form to publish.
 */
const briefFold = (row: CrewBrief, view: BriefsView, place: StaffPlace): Markup => {
  const { show } = place;
  const { role, revision, brief, stale, recipient, seen } = row;
  const { currentTiming: timing } = view;
  // The version number is wording on the button. What is sent is the role and the row's revision.
  const acknowledge = (version: number) =>
    kit.form(kit.showPath(show, 'briefs'), '', `Acknowledge version ${version}`, { role, revision, action: 'ack' });
  // An outdated brief stays readable under its warning, but offers no acknowledgment and also
  // hides the badge of an earlier one. With an up-to-date brief the recipient sees the badge if
  // `seen` is set, otherwise the button.
  return fold(
    dotted(briefTitles[role], brief && `version ${brief.version}`),
    [
      stale && [
        note('warning', 'Show details have changed. Issue a new version before acknowledging.'),
        timing &&
          kit.line(
            'Current public timing',
            dotted(dayLabel(timing.date), clockText(timing.time) || 'Time unconfirmed'),
          ),
      ],
      brief ? details(brief) : emptyLine('No version published yet.'),
      recipient && brief && !stale && (seen ? actions(kit.badge('acknowledged')) : acknowledge(brief.version)),
      view.manage && forManagers(row, place),
    ],
    { className: 'agency-record', attributes: html`data-view-anchor="${role}"` },
  );
};

/**
 * The server decides which rows a person gets; an empty list leads to the message that no brief is
 * addressed to them. The place is handed down because the forms need the show for their address.
 */
export const briefs: StaffTool<BriefsView> = {
  draw: (view, place) => [
    kit.showTop('Crew briefs', view.title),
    panel(
      'Show instructions',
      foldList(
        view.rows.map((row) => briefFold(row, view, place)),
        { empty: 'No brief is addressed to you on this show.' },
      ),
    ),
  ],
};

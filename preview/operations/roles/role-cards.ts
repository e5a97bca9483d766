/** What each role allows and what it does not, in words. A card is worked out from the grant behind it. */
import { recognitionRoles } from '../../../site/account/shared/profile-vocabulary.ts';
import { path } from '../../../site/kit/answers.ts';
import type { RoleCard } from '../../../site/records/role-records.ts';
import { capabilityName, capabilityNames } from '../../../site/staff/shared/capabilities.ts';
import { scopeLabel } from '../../account/access.ts';
import type { Account } from '../../account/people.ts';
import { personName } from '../../crew/crew-members.ts';
import { positionsOf } from '../../money/position-slots.ts';
import { grouped } from '../../server/grouped.ts';
import type { Town } from '../../server/town.ts';
import { departments, onDutyLead, supervisorsOf } from '../lead/command.ts';

/** Lists have semicolons between their items. */
type Words = [task: string, destination: string, allowed: string, forbidden: string];

// biome-ignore format: a table
const capabilities: Record<string, Words> = {
  content: ['Keep the public listings true.', '#/admin/content', 'Edit and publish shows, bands and venues', 'Show production; Finances'],
  checkin: ['Admit guests at the door.', '#/work/door', 'Check guests in; Send the door report', 'Editing the show; Finances'],
  attendance_review: ['Correct who attended a show.', '#/admin', 'Decide attendance corrections', 'Working the door; Account decisions'],
  moderation: ['Decide reports about posts and members.', '#/admin/moderation', 'Read reports; Hide content', 'Giving access; Show production'],
  submissions: ['Answer what members send in.', '#/admin/inbox', 'Review submissions and cases', 'Moderation; Giving access'],
  profile_approval: ['Review new accounts and profile types.', '#/admin', 'Approve, decline or ask for changes', 'Giving access; Moderation'],
  page_approval: ['Review claims to shared pages.', '#/admin', 'Decide who is invited to a page’s team', 'Speaking for a page; Answering its offers'],
  operations_lead: ['Oversee every show.', '#/work/lead', 'Run any production; Review dates and phases; Name on-duty leads', 'Approving spending; Recording payments'],
  show_auditor: ['Audit how a show went.', '#/work/roles?section=shows', 'Record ratings, observations and follow-up', 'Editing the production; Finances'],
  staffing_manager: ['Staff the shows.', '#/work/staff/staffing', 'Offer, confirm and cancel shifts', 'Editing the production; Giving door access; Finances'],
  street_team_lead: ['Lead the street team.', '#/work/home', 'Coordinate street-team work', 'Show production; Finances'],
  street_team: ['Bring flyers to the neighborhood.', '#/work/home', 'Take street-team work', 'Assigning work to others'],
  vendor_coordinator: ['Look after the vendors.', '#/work/staff/vendors', 'Place vendors; Log their arrivals', 'Booking artists; Finances'],
  admin: ['Look after the whole community.', '#/admin', 'Everything that other capabilities allow; Approve spending; Give access', 'Answering offers for a band; Approving your own pay or settlement'],
};

/**
 * Keyed by position. There are no rows for the door and the audit, because positionCards filters
 * them out, and a position without a row gets the general wording there.
 */
const ofPosition: Record<string, [allowed: string, forbidden: string]> = {
  lead: ['Edit the production; Assign work; Read its finances', 'Approving spending; Approving its own date'],
  promoter: ['Edit the production; Review its work', 'Finances'],
  staffing: ['Offer, confirm and cancel its shifts', 'Editing the production; Finances'],
  marketing: ['Read its media work and publication plan', 'Task files; Publishing'],
  finance: ['Read its ledger', 'Changing a line; Recording a payment'],
  technical: ['Read its venue instructions', 'Editing the production; Finances'],
  vendors: ['Look after its vendors', 'Editing the production; Finances'],
};

/**
 * The lists are split at a semicolon followed by a space: "Show production; Finances" gives two
 * items, while a semicolon without the space would leave one. The extra fields are spread last, so
 * whatever a caller passes replaces the default, even when it passes undefined.
 */
const cardOf = (name: string, [task, destination, allowed, forbidden]: Words, more: Partial<RoleCard>): RoleCard => ({
  name,
  task,
  destination,
  allowed: allowed.split('; '),
  forbidden: forbidden.split('; '),
  state: 'active',
  publicBadge: false,
  scope: '',
  sources: [],
  qualificationSource: '',
  removal: '',
  history: 'What was done with it stays in the original records.',
  ...more,
});

/**
 * Used for a grant that somebody holds and for the catalog alike; the differences come in through
 * the extra fields. A capability without a row in the table still gets a card, with general
 * wording and a link to the access page.
 */
const capabilityCard = (key: string, more: Partial<RoleCard>): RoleCard =>
  cardOf(capabilityName(key), capabilities[key] ?? ['', '#/access', 'What its name says', 'Everything else'], {
    qualificationSource: 'Given by an administrator or an operations lead.',
    removal: 'It ends when it is revoked, or when its time is up.',
    ...more,
  });

/**
 * All recognitions share these words and differ only in their name. A key missing from the
 * vocabulary is shown as it is. This is the one kind of card that sets publicBadge, and its
 * forbidden list says why it matters: the badge gives no right on a show.
 */
const recognitionCard = (key: string, more: Partial<RoleCard>): RoleCard =>
  cardOf(
    recognitionRoles[key] ?? key,
    [
      'Shows others what u do in the scene.',
      '#/work/opportunities',
      'Wear the badge; Be offered the work it qualifies for',
      'Any right on a show; Representing an artist',
    ],
    {
      publicBadge: true,
      scope: 'Your public page',
      qualificationSource: 'Recognized by the staff at the Member Desk.',
      removal: 'The staff can take it back at the Member Desk.',
      ...more,
    },
  );

/**
 * One card for each capability, however many grants stand behind it. Each grant becomes a source
 * with its own scope and end.
 */
const grantCards = (town: Town, account: Account): RoleCard[] =>
  grouped(account.permissions, ({ capability }) => capability).map(([key, held]) => {
    const sources = held.map(({ event_id, grant }) => {
      // A permission may have no access record behind it. It is then credited to the staff in
      // general and shows no end, as does a record without an until.
      const access = town.access.get(grant ?? '');
      return {
        source: access ? `Granted by ${personName(town, access.grantor)}` : 'Granted by the staff',
        scope: scopeLabel(town, event_id),
        expires: access?.until ? new Date(access.until).toISOString() : undefined,
      };
    });
    // The summary function is declared further down. That works because this line runs when cards
    // are asked for, after the whole module has loaded.
    return capabilityCard(key, { sources, scope: summary(sources) });
  });

/**
 * Up to three scopes are written out, and beyond that only their number: three sources read "A, B,
 * C", four read "4 shows". No sources give an empty text.
 */
const summary = (sources: RoleCard['sources']): string =>
  sources.length > 3 ? `${sources.length} shows` : sources.map(({ scope }) => scope).join(', ');

/** The positions for the door and the audit are left out: they already have cards as capabilities. */
const positionCards = (town: Town, account: Account): RoleCard[] => {
  const held = positionsOf(town, account).filter(({ key }) => key !== 'door' && key !== 'audit');
  // Grouped by label, so somebody with the same position on five shows gets one card with five
  // sources.
  return grouped(held, ({ label }) => label).map(([label, places]) => {
    // The first place speaks for the whole group, so positions that share a label must also share
    // a key, or the card describes just one of them.
    const [allowed, forbidden] = ofPosition[places[0]?.key ?? ''] ?? [
      'Open its tool for this show',
      'Editing the production; Finances',
    ];
    const sources = places.map(({ show }) => ({ source: 'Show position', scope: show.title }));
    return cardOf(label, ['A position on named shows.', '#/work/positions', allowed, forbidden], {
      sources,
      scope: summary(sources),
      qualificationSource: 'Assigned under Show positions.',
      removal: 'It ends when the position goes to somebody else.',
    });
  });
};

/**
 * Gathers the shows that have a command or a supervision. The set keeps a show with both from
 * being visited twice, which would double its cards. All such shows are looked at, and the checks
 * below keep only those where this member has a part.
 */
const commandCards = (town: Town, { id }: Account): RoleCard[] =>
  [...new Set([...town.commands.keys(), ...[...town.supervisions.values()].map(({ show }) => show)])].flatMap(
    (show) => {
      // Fixes what the cards of one show have in common, its link, limits and source, so the calls
      // below give just the name, task and rights.
      const card = (name: string, task: string, allowed: string) =>
        cardOf(name, [task, path`#/work/lead/${show}`, allowed, 'Finances; Moderation; Other shows'], {
          scope: scopeLabel(town, show),
          sources: [{ source: 'Lead Desk', scope: scopeLabel(town, show) }],
          qualificationSource: 'A confirmed shift on this show.',
          removal: 'It ends with that shift’s confirmation.',
        });
      // The two parts add up: an on-duty lead who also supervises two departments gets three cards
      // for the show. Somebody with neither gets none.
      return [
        ...(onDutyLead(town, show) === id
          ? [
              card(
                'On-duty Show Lead',
                'Command the day of one show.',
                'Log progress and arrivals; Tell the crew; Hand the command on',
              ),
            ]
          : []),
        ...supervisorsOf(town, show)
          .filter(({ account }) => account === id)
          .map(({ department }) =>
            card(
              `${departments[department]?.label} supervisor`,
              'Supervise one department of one show.',
              'Follow its staffing; Log its arrivals',
            ),
          ),
      ];
    },
  );

/**
 * Grants come first, then commands, positions and recognitions. A member without a profile simply
 * has no recognitions. An empty result matters to overview.ts, which then opens on the artists if
 * the member works for any.
 */
export const cardsOf = (town: Town, account: Account): RoleCard[] => [
  ...grantCards(town, account),
  ...commandCards(town, account),
  ...positionCards(town, account),
  ...(town.profiles.get(account.id)?.roles ?? []).map((key) => recognitionCard(key, {})),
];

/** A card for every capability and every recognition. */
export const capabilityMap = (): RoleCard[] => [
  ...Object.keys(capabilityNames).map((key) =>
    capabilityCard(key, { state: 'reference_only', scope: 'As far as its grant says' }),
  ),
  ...Object.keys(recognitionRoles).map((key) =>
    recognitionCard(key, { state: 'reference_only', scope: 'A member’s public page' }),
  ),
];

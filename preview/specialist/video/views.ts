/** The answers for the pages of the video desk. */
import type {
  VideoOffer,
  VideoProject,
  VideoWorkList,
  VideoWorkRow,
} from '../../../site/records/video-work-records.ts';
import type { Account } from '../../account/people.ts';
import { crewPeople, personOf } from '../../crew/crew-members.ts';
import { slice } from '../../posts/media-rules.ts';
import { comingFirst } from '../../production/productions.ts';
import { holds, isDeleted } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { matches } from '../../staff/paging.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { dated, nameOf } from '../media-fields.ts';
import { editableShows, editableSources, mayCreate } from './making.ts';
import {
  type AtProject,
  canPrepareClip,
  canRelease,
  opens,
  projectsAt,
  type Source,
  seesLink,
  standingOf,
  teamOf,
  type Version,
  worksOn,
} from './projects.ts';
import { thumbnailsFor } from './releasing.ts';

type Query = Record<string, string>;

/**
 * One size for the project list, the sources and versions of a project, and the member's own
 * contributions.
 */
const pageSize = 20;

/**
 * Null means that the project names no show. A show that is deleted, missing or without a title
 * still gives an object, so the page can tell "no show" from "Unavailable show".
 */
const eventOf = ({ town, video: { eventId } }: AtProject) =>
  eventId ? { title: (!isDeleted(town, eventId) && town.shows.get(eventId)?.title) || 'Unavailable show' } : null;

/**
 * Passes on the id, revision and data alone, so fields such as `by` stay on the server. Project
 * pages and contribution lists both go through here, which keeps the rule for links in one place.
 */
const told = <Item extends Source | Version>(at: AtProject, item: Item): Pick<Item, 'id' | 'revision' | 'data'> => {
  const { id, revision, data } = item;
  // Sources and versions record a withdrawal differently: one has a `withdrawn` field, the other a
  // status. The `in` test tells them apart.
  const isWithdrawn = 'withdrawn' in data ? data.withdrawn : data.status === 'withdrawn';
  // `url` must follow the spread, or the stored link would win. A hidden link becomes an empty
  // string, so the field is still there.
  return { id, revision, data: { ...data, url: seesLink(at, item) && !isWithdrawn ? data.url : '' } };
};

export const projectView = (at: AtProject, { sourceOffset, versionOffset }: Query): VideoProject => {
  const { town, account, project, video, rights } = at;
  const { id, title, type, brief, publishId, approvedVersionId, linkCheck, history } = project;
  const { companion } = video;
  // `toReversed` copies, so the stored order stays as it is while the last one added comes first.
  const sources = slice(project.sources.toReversed(), sourceOffset, pageSize);
  // This page also limits the feedback below: remarks on a version from another page are left out,
  // so `versionOffset` moves both.
  const versions = slice(project.versions.toReversed(), versionOffset, pageSize);
  // Taking `compensation` out first means that other readers get no such field at all. Ownership
  // is tested for each offer: whoever owns only the capture offer sees its compensation, but not
  // that of the edit.
  const offer = ({ compensation = '', ...one }: VideoOffer): VideoOffer =>
    rights.manager || one.owner === account.id ? { ...one, compensation } : one;
  return {
    id,
    ...rights,
    revision: video.revision,
    status: standingOf(project, video).status,
    event: eventOf(at),
    canRelease: canRelease(project),
    clipReviewer: rights.review,
    canPrepareClip: canPrepareClip(at),
    clipRemovable: worksOn(at),
    people: [...new Set([...teamOf(project), brief.contactId])].flatMap((one) => {
      const name = personOf(town, one)?.name;
      return name ? { id: one, name } : [];
    }),
    sources: sources.items.map((one) => told(at, one)),
    sourceNext: sources.next,
    versions: versions.items.map((one) => told(at, one)),
    versionNext: versions.next,
    feedback: project.feedback
      .filter(({ data }) => versions.items.some((one) => one.id === data.versionId))
      .sort((one, other) => one.data.seconds - other.data.seconds),
    ...(rights.editor && {
      sourceChoices: editableSources(at).map(({ id, data }) => ({ id, title: data.title })),
    }),
    ...(rights.publisher && {
      thumbnailChoices: thumbnailsFor(at).map(({ id, creatorName }) => ({ id, credit: creatorName })),
    }),
    data: {
      title,
      type,
      brief,
      publishId,
      approvedVersionId,
      linkCheck,
      history,
      capture: offer(project.capture),
      edit: offer(project.edit),
      rights: { state: project.rights.state },
      release: video.release,
      publication: video.publication,
      ...(companion && (worksOn(at) || companion.state === 'published') && { companion }),
    },
  };
};

const rowOf = (at: AtProject): VideoWorkRow => {
  const { town, project, video } = at;
  const { id, title, type, brief, publishId } = project;
  // A declined offer counts as nobody holding the task; with any other status the name is shown.
  const holder = ({ owner, status }: VideoOffer) => (status === 'declined' ? null : nameOf(town, owner));
  return {
    id,
    title,
    type,
    due: brief.due,
    event: eventOf(at),
    ...standingOf(project, video),
    capture: holder(project.capture),
    edit: holder(project.edit),
    publish: nameOf(town, publishId),
  };
};

/**
 * A stage is either a status or one of three flags, so one row can match several stages: a row
 * with `rightsPending` true is found under its status and under `rights_pending`. An unknown stage
 * gives no true value and matches nothing.
 */
const isAt = (row: VideoWorkRow, stage: string): boolean =>
  row.status === stage ||
  Boolean(
    { rights_pending: row.rightsPending, review_pending: row.reviewPending, edit_due: row.editDue }[stage] === true,
  );

/** The next due first, published videos last. */
const dueFirst = (one: VideoWorkRow, other: VideoWorkRow): number => {
  const isOut = ({ status }: VideoWorkRow) => status === 'published';
  // Two published rows compare by latest due date. Otherwise the numbers decide: open against
  // published is 0 - 1 = -1, so the open one leads. Two open rows give 0, and the earlier due date
  // goes first.
  return isOut(one) && isOut(other)
    ? other.due.localeCompare(one.due)
    : Number(isOut(one)) - Number(isOut(other)) || one.due.localeCompare(other.due);
};

export const videoList = (town: Town, account: Account, query: Query): VideoWorkList => {
  const { q = '', status, offset, contributionOffset } = query;
  // The sort below is stable, so this order remains among rows that compare as equal. It is also
  // the order of the member's own contributions.
  const all = projectsAt(town, account).reverse();
  const show = query.eventId || query.show;
  // Rows are built before the second filter, because the stage and the show's title exist only on
  // a row.
  const rows = all
    .filter((at) => opens(at) && (!show || at.video.eventId === show))
    .map(rowOf)
    .filter((row) => (!status || isAt(row, status)) && matches(q, row.title, row.event?.title))
    .sort(dueFirst);
  const { items, next } = slice(rows, offset, pageSize);
  // Searches `all`, not the opened rows, so members find their contributions even in projects that
  // `opens` keeps out of the list. `told` still decides about each link.
  const own = <Item extends Source | Version>(itemsOf: (at: AtProject) => Item[]) => {
    const mine = all.flatMap((at) => itemsOf(at).flatMap((one) => (one.by === account.id ? [told(at, one)] : [])));
    return slice(mine, contributionOffset, pageSize);
  };
  // Sources and versions share one offset, and `contributionNext` goes on until both have ended.
  // With 25 sources and 45 versions, the second page holds 5 sources and 20 versions, and the
  // third only versions.
  const sources = own(({ project }) => project.sources);
  const versions = own(({ project }) => project.versions);
  const create = mayCreate(town, account);
  // Managing a single project is enough to get the list of people. For everybody else it is empty,
  // and so are the publishers, who are picked from it.
  const chooses = create || all.some(({ rights }) => rights.manager);
  const people = chooses ? crewPeople(town).map(({ id, name, username }) => ({ id, name, username })) : [];
  const shows = editableShows(town, account).filter(({ id }) => !isOff(town, id));
  return {
    items,
    next,
    create,
    people,
    shows: comingFirst(town, shows).map(dated),
    publishers: people
      .filter(({ id }) => holds(town.accounts.get(id), 'content'))
      .map(({ id, name }) => ({ id, name })),
    artists: (create ? [...town.bands.values()] : [])
      .map(({ id, name }) => ({ id, name }))
      .sort((one, other) => one.name.localeCompare(other.name)),
    ownSources: sources.items,
    ownVersions: versions.items,
    contributionNext: sources.next ?? versions.next,
  };
};

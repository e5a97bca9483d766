/**
 * The town: one store for each kind of record, from which every answer is worked out, so that what
 * one screen saves the next one shows. Each counter brings its stores; this file lays them together.
 * A record that belongs to somebody names them in `account`.
 */
import { accessStores } from './access.ts';
import { attendanceStores } from './attendance.ts';
import { boroughStores } from './boroughs.ts';
import { type Clock, createClock } from './clock.ts';
import { entryStores } from './entry.ts';
import type { Fault } from './faults.ts';
import { fileStores } from './files.ts';
import { followStores } from './follow-graph.ts';
import { identityStores } from './identity.ts';
import { inviteStores } from './invites.ts';
import { journalStores } from './journal.ts';
import { mailStores } from './mail.ts';
import { measurementStores } from './measurements.ts';
import { mediaStores } from './media.ts';
import { noticeStores } from './notices.ts';
import { ledgerStores } from './operator-ledger.ts';
import { peopleStores } from './people.ts';
import { portfolioStores } from './portfolio.ts';
import { postStores } from './posts.ts';
import { preferenceStores } from './preferences.ts';
import { profileStores } from './profile-view.ts';
import { reactionStores } from './reactions.ts';
import { rewardStores } from './rewards.ts';
import { settleLives } from './sample-lives.ts';
import { settlePeople } from './sample-people.ts';
import { settleWork } from './sample-work.ts';
import { sceneStores } from './scene/scene.ts';
import { settleScene } from './scene/settle.ts';
import { sessionStores } from './sessions.ts';
import { teamStores } from './teams.ts';
import { workspaceStores } from './workspace.ts';

export const createTown = (clock: Clock = createClock()) => ({
  clock,
  faults: [] as Fault[],
  /** Answers already given, by account and request id. */
  answered: new Map<string, unknown>(),
  ...sessionStores(),
  ...peopleStores(),
  ...profileStores(),
  ...followStores(),
  ...preferenceStores(),
  ...identityStores(),
  ...mailStores(),
  ...mediaStores(),
  ...fileStores(),
  ...attendanceStores(),
  ...boroughStores(),
  ...entryStores(),
  ...journalStores(),
  ...portfolioStores(),
  ...teamStores(),
  ...accessStores(),
  ...inviteStores(),
  ...measurementStores(),
  ...ledgerStores(),
  ...noticeStores(),
  ...reactionStores(),
  ...rewardStores(),
  ...workspaceStores(),
  ...postStores(),
  ...sceneStores(clock),
});

export type Town = ReturnType<typeof createTown>;

/** A town with its sample people in it. */
export const openTown = (): Town => {
  const town = createTown();
  settlePeople(town);
  settleScene(town);
  settleLives(town);
  settleWork(town);
  return town;
};

/** The town as it was on the first day; the clock is right again, and everybody is signed out. */
export const startAgain = (town: Town): void => void Object.assign(town, openTown());

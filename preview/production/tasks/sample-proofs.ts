/** A flyer with two pictured proofs that waits for approval, and whose show has changed since its brief. */
import type { Account } from '../../account/people.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';
import { earlier } from '../../staffing/shifts/sample-shifts.ts';
import { addFeedback, addVersion } from './deliveries.ts';
import { drawProof } from './drawn-proof.ts';
import { createTask } from './edits.ts';
import { moveTask } from './moves.ts';

export const seed = (town: Town): void => {
  // The cast holds only if both sample people are in the town before this runs.
  const [artist, lead] = ['bea.o', 'ines.k'].map((name) => town.accounts.get(sampleId(name))) as [Account, Account];
  const ago = <Result>(hours: number, work: () => Result) => earlier(town, town.clock.now() - hours * hour, work);
  // Taken outside `ago`, so the two days count from the present and not from 100 hours back.
  const due = town.clock.day(2);
  const task = ago(100, () =>
    createTask(town, lead.id, {
      id: 'exit-sign-handbill',
      show: 'exit-sign',
      kind: 'flyer',
      title: 'Handbill for the record shops',
      assignee: artist.id,
      due,
      channel: 'Print, quarter sheet',
      brief: 'Small enough for a coat pocket.\nThe date has to be readable from the other side of a counter.',
      pay: { payoutBasis: 'flat', expectedPayout: 5000 },
      flyerSpec: { promoter: 'K.X', format: '4.25 × 5.5 in' },
    }),
  );
  const { title } = task.briefSnapshot;
  // The version is also the seed of the drawing and part of the file name, as in
  // `handbill-v1.webp`. The bytes stay empty because `sample` carries the picture.
  const proof = (version: number, kind: 'rings' | 'woodtype', note: string): void => {
    const src = drawProof(task, { kind, title, seed: version });
    const file = { bytes: new Uint8Array(), sample: src, type: 'image/webp', name: `handbill-v${version}.webp` };
    addVersion(town, artist, task, { stage: 'draft', note, file, submit: true });
  };
  // The hours fall from 96 to 5, so the history is written in the order in which it is meant to
  // have happened.
  ago(96, () => moveTask(town, artist, task, 'accept'));
  ago(52, () => proof(1, 'rings', 'First pass.'));
  ago(47, () => moveTask(town, lead, task, 'revise', { note: 'Lovely, but the bill gets lost. Could it be louder?' }));
  ago(45, () => addFeedback(town, artist, task, 'I will try it on a plainer ground tonight.'));
  ago(5, () => proof(2, 'woodtype', 'Plainer ground, and the bill twice the size.'));
  // The show itself is left alone: the stored brief gets another time, so the two differ. This
  // comes last, after both proofs are in. A new object is assigned, so the earlier snapshot is not
  // altered in place.
  task.briefSnapshot = { ...task.briefSnapshot, time: '19:00' };
};

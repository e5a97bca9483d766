/**
 * The draft of one phase, as plain logic. Every member (a field, or a part of the report) has three values: the one on
 * the page now, `shown` (the one on the page when it last showed what is saved) and `base` (the saved value of that
 * time). The last two only change together with the page, so nobody can overwrite a text that they have not seen.
 */
import type { LiveRow } from '../../records/live-records.ts';
import type { FieldValue, GuidePatch, PhaseValues, RowValue } from '../../records/production-records.ts';
import type { LiveRowEditor } from '../shared/live-rows.ts';
import { equal, mergeRowPatch } from '../shared/row-patch.ts';

/** A field, or a part of the phase's report. */
export interface Member {
  key: string;
  inReport?: boolean;
  read(): FieldValue;
  /** Shows a saved value on the page. `editor` is the name of who saved it. */
  show(saved: FieldValue | undefined, editor?: string): void;
  /** Whether it has the focus, or a value that cannot be read yet. */
  isInUse(): boolean;
  /** Whether the browser cannot read its value yet. It then counts as unchanged. */
  isUnread(): boolean;
}

export interface Table {
  key: string;
  editor: LiveRowEditor<RowValue>;
  /** Whether its rows can no longer be saved. */
  isClosed(): boolean;
  /** Whether the browser cannot read one of its cells yet. Its rows are saved together, so they wait. */
  isUnread(): boolean;
}

export interface SavedPhase extends PhaseValues {
  rows: Record<string, LiveRow<RowValue>[]>;
  edited?: Record<string, string>;
}

export interface Conflict {
  key: string;
  saved: unknown;
  draft: unknown;
}

interface Entry {
  member: Member;
  shown: FieldValue;
  base: FieldValue | undefined;
  /** Values that were sent without an answer. If one of them appears as saved, it came from this member. */
  inDoubt: FieldValue[];
}

type Values = Record<string, FieldValue | undefined>;

const holder = (values: { fields: object }, { inReport }: Member): Values =>
  (inReport ? values : values.fields) as Values;

const valueIn = (values: { fields: object }, member: Member) => holder(values, member)[member.key];

export type PhaseDraft = ReturnType<typeof createPhaseDraft>;

/** `drawn` are the same members before anybody typed. */
export const createPhaseDraft = (
  members: readonly Member[],
  tables: readonly Table[],
  saved: SavedPhase,
  drawn: readonly Member[],
) => {
  const entries = members.map(
    (member, at): Entry => ({ member, shown: (drawn[at] ?? member).read(), base: valueIn(saved, member), inDoubt: [] }),
  );
  const isEdited = ({ member, shown, inDoubt }: Entry): boolean =>
    !member.isUnread() && (inDoubt.length > 0 || !equal(member.read(), shown));
  const rowsToSave = ({ editor, isClosed, isUnread }: Table) => (isClosed() || isUnread() ? undefined : editor.patch());
  /** Whether an empty field shows a suggested text. */
  const isOffered = ({ shown, base }: Entry): boolean => typeof shown === 'string' && shown !== '' && !base;
  const sentIn = ({ changes }: GuidePatch) => entries.filter(({ member }) => member.key in holder(changes, member));

  const settle = (entry: Entry, base: FieldValue | undefined, shown = entry.member.read()): void =>
    void Object.assign(entry, { base, shown, inDoubt: [] });

  const patch = (withOffered = false): GuidePatch | undefined => {
    const made: GuidePatch = { base: { fields: {} }, changes: { fields: {} }, rows: {} };
    const changed = entries.filter((entry) => isEdited(entry) || (withOffered && isOffered(entry)));
    for (const { member, base } of changed) {
      holder(made.changes, member)[member.key] = member.read();
      Object.assign(holder(made.base, member), { [member.key]: base ?? null });
    }
    for (const table of tables) {
      const rows = rowsToSave(table);
      if (rows) made.rows[table.key] = rows;
    }
    return changed.length || Object.keys(made.rows).length ? made : undefined;
  };

  /** Saved values of others are shown in every member that is neither edited nor in use. */
  const receive = (next: SavedPhase): void => {
    for (const { key, editor } of tables) editor.receive(next.rows[key] ?? []);
    for (const entry of entries) {
      const { member } = entry;
      const value = valueIn(next, member);
      if (equal(value, entry.base)) continue;
      if (equal(value, member.read())) settle(entry, value);
      else if (entry.inDoubt.some((own) => equal(own, value))) Object.assign(entry, { base: value, shown: value });
      else if (!isEdited(entry) && !member.isInUse()) {
        member.show(value, next.edited?.[member.key]);
        settle(entry, value);
      }
    }
  };

  const clashing = (latest: SavedPhase) => ({
    entries: entries.filter((entry) => {
      const value = valueIn(latest, entry.member);
      const isOwn = [entry.base, entry.member.read(), ...entry.inDoubt].some((known) => equal(known, value));
      return !isOwn && (isEdited(entry) || isOffered(entry));
    }),
    tables: tables.filter((table) => {
      const rows = rowsToSave(table);
      return rows && !mergeRowPatch(latest.rows[table.key] ?? [], rows);
    }),
  });

  return {
    /** The member's edits; nothing if there are none. An explicit save includes the suggested texts. */
    patch,
    receive,
    /** Call it after the patch was saved. Only the values in it get a new starting value. */
    ack(sent: GuidePatch, answer: SavedPhase): void {
      for (const entry of sentIn(sent))
        settle(entry, valueIn(answer, entry.member), valueIn(sent.changes, entry.member));
      for (const { key, editor } of tables) if (sent.rows[key]) editor.ack(sent.rows[key], answer.rows[key] ?? []);
    },
    /** Call it if it is unknown whether the patch was saved. */
    unanswered(sent: GuidePatch): void {
      for (const entry of sentIn(sent)) entry.inDoubt.push(valueIn(sent.changes, entry.member) as FieldValue);
      for (const { key, editor } of tables) if (sent.rows[key]) editor.unanswered(sent.rows[key]);
    },
    conflicts(latest: SavedPhase): Conflict[] {
      const values = (rows: readonly LiveRow<RowValue>[] = []) => rows.map(({ value }) => value);
      const found = clashing(latest);
      return [
        ...found.entries.map(({ member }) => ({
          key: member.key,
          saved: valueIn(latest, member),
          draft: member.read(),
        })),
        ...found.tables.map(({ key, editor }) => ({
          key,
          saved: values(latest.rows[key]),
          draft: values(editor.read()),
        })),
      ];
    },
    /** The person has seen these conflicts and keeps their own values. The next patch starts from what they saw. */
    keepOwn(seen: SavedPhase, keys: readonly string[]): void {
      for (const entry of entries)
        if (keys.includes(entry.member.key))
          settle(entry, valueIn(seen, entry.member), valueIn(seen, entry.member) ?? '');
      for (const { key, editor } of tables) {
        if (!keys.includes(key)) continue;
        editor.receive(seen.rows[key] ?? []);
        editor.retryWithSaved();
      }
    },
    /** The person discards their own values for these conflicts. Their other edits stay. */
    takeSaved(seen: SavedPhase, keys: readonly string[]): void {
      for (const entry of entries) {
        if (!keys.includes(entry.member.key)) continue;
        entry.member.show(valueIn(seen, entry.member));
        settle(entry, valueIn(seen, entry.member));
      }
      for (const { key, editor } of tables) {
        if (!keys.includes(key)) continue;
        editor.receive(seen.rows[key] ?? []);
        editor.discard();
      }
    },
  };
};

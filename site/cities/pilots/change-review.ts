/** The preview of any change to a city, with its facts in a fixed order. */

import { amount } from '../../account/shared/operator-amounts.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { asTyped, facts, hint, section } from '../../kit/parts.ts';
import type { ReviewPanel } from '../../kit/sync/review-page.ts';
import type { CityChangePreview, TeamCity } from '../../records/city-records.ts';
import type { LedgerPreview } from '../../records/measurement-records.ts';
import { exactData } from '../shared/exact-data.ts';
import { bullets, inWords } from './city-parts.ts';

/**
 * Turns the preview of a city change into a review panel. `reviewOf` sets the order of the parts
 * and leaves out those that the preview lacks. The change itself goes through `proposed`, which
 * lists an array in full and reduces an object to the fields that differ from `before`. `readably`
 * and its helpers turn the values of both sides into words.
 */
type Fields = Record<string, unknown>;

/**
 * The first label, title or name that is not empty is used: an empty label with the title "Door"
 * reads "Door". An object with none of them is shown as JSON, so nothing is silently dropped.
 */
const itemWords = (item: unknown): string => {
  if (!item || typeof item !== 'object') return inWords(String(item));
  const { label, title, name } = item as Fields;
  return String(label || title || name || JSON.stringify(item));
};

/** A field's name: `timeZone` reads "time zone". */
const fieldWords = (name: string): string =>
  inWords(name).replace(/(?<=[a-z])[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`);

/**
 * Only null, undefined and the empty string count as "Not set"; false reads "No" and 0 reads "0".
 * An empty list reads "None". Objects are read field by field through the same function, so `{
 * timeZone: '' }` becomes "time zone: Not set".
 */
const readably = (value: unknown): string => {
  if (Array.isArray(value)) return value.map(itemWords).join('; ') || 'None';
  if (value === null || value === undefined || value === '') return 'Not set';
  if (typeof value === 'boolean') return value ? 'Yes' : 'No';
  if (typeof value !== 'object') return String(value);
  return Object.entries(value)
    .map(([name, inner]) => `${fieldWords(name)}: ${readably(inner)}`)
    .join('; ');
};

const part = (title: string, body: Value): Markup => section(title, body, { level: 3 });

/**
 * Values are compared as JSON, so equal lists and objects count as unchanged although they are
 * separate objects; the order of their keys matters. Only the fields of `entry` are visited, so
 * one that exists only in `before` is not shown.
 */
const differences = (entry: Fields, before: Fields): Markup =>
  facts(
    Object.entries(entry).map(
      ([name, value]) =>
        JSON.stringify(value) !== JSON.stringify(before[name]) && [
          fieldWords(name),
          html`<span class="city-current">Current: ${readably(before[name])}</span> <span class="city-proposed">Proposed: ${readably(value)}</span>`,
        ],
    ),
  );

const proposed = ({ intent, entry, before, step }: CityChangePreview): Value => {
  if (Array.isArray(entry)) return part(`Proposed ${inWords(step ?? '')}`, bullets(entry.map(readably)));
  // The ledger stores cents, but the amount was typed in dollars, so it is shown like that.
  const fact = intent === 'record' && (entry as LedgerPreview['entry']);
  // The readable category and amount come after the spread, so that they replace the stored ones.
  const shown = fact ? { ...fact, category: inWords(fact.category), value: amount(fact) } : entry;
  // Spreading a missing `before` gives an empty object, so for a new record each field that is set
  // shows "Current: Not set".
  return shown && differences({ ...shown }, { ...before });
};

export const reviewOf = (preview: CityChangePreview, people: TeamCity['people']): ReviewPanel => {
  const { intent, effect, teamEffects, target, incomingId, incomingName, plan, independentOutgoing, data } = preview;
  // Gives undefined for an ID that is not among the people, and each caller chooses its own
  // fallback.
  const nameOf = (id: string) => people.find((person) => person.id === id)?.name;
  // The new holder may be someone not in the list, so an unknown `after` shows its ID, and only an
  // empty one reads "Not assigned". An unknown `before` also reads "Not assigned".
  const accessChange = ({ label, before, after, actions, retained }: NonNullable<typeof teamEffects>[number]) =>
    [
      label,
      html`<strong>${nameOf(before) ?? 'Not assigned'} → ${nameOf(after) ?? (after || 'Not assigned')}</strong>
        ${bullets(actions.map(inWords))}${hint(`This city only. ${retained}`)}`,
    ] as const;
  // The incoming person's name comes from the preview if it has one, then from the people, then
  // from a general phrase. `data` is tested against undefined, so a file whose content is null is
  // still shown.
  return {
    title: `Review ${inWords(intent)}`,
    confirm: `Confirm ${inWords(intent)}`,
    body: [
      html`<p>${effect}</p>`,
      teamEffects && part('Exact city access changes', facts(teamEffects.map(accessChange))),
      target && html`<p><strong>Organizer: ${target.name} / @${target.username}</strong></p>`,
      incomingId &&
        html`<p>Incoming responsibility: ${incomingName || nameOf(incomingId) || 'Selected replacement'}</p>`,
      proposed(preview),
      asTyped(plan),
      independentOutgoing &&
        part(
          'Independent outgoing access retained',
          bullets(
            independentOutgoing.map(
              ({ action, scopeType, scopeId }) => `${inWords(action)} / ${inWords(scopeType)} / ${scopeId}`,
            ),
          ),
        ),
      data !== undefined && part('Exact continuity file', exactData(JSON.stringify(data, null, 2))),
    ],
  };
};

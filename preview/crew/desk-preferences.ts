/** What is stored for a member's desk: pinned shows, the last ones they opened, and saved views of task lists. */
import { Hono } from 'hono';
import type { DeskPreferences, DeskSavedView, PinAnswer } from '../../site/records/desk-records.ts';
import type { Account } from '../account/people.ts';
import { showAtWork } from '../production/productions.ts';
import { body, type Env, member, once, oneOf, refuse, text } from '../server/http.ts';
import type { Town } from '../server/town.ts';
import { crewMember } from './workspace.ts';

interface Desk {
  /**
   * The key under which changeDesk stores the desk in the map, always the id of the account that
   * asks.
   */
  account: string;
  pins: string[];
  /** The latest first. */
  recent: string[];
  views: DeskSavedView[];
}

export const stores = () => ({ desks: new Map<string, Desk>() });

/**
 * For an account without a stored desk this builds an empty one that the map does not hold, so
 * reading leaves no trace and changeDesk has to store what it changed.
 */
export const deskOf = (town: Town, account: string): Desk =>
  town.desks.get(account) ?? { account, pins: [], recent: [], views: [] };

const mostViews = 30;

/**
 * Object() turns null or undefined into an object without entries, so missing filters give an
 * empty set. Entries after the thirtieth are dropped, and names that text makes equal collapse
 * into one, the last value winning.
 */
const filtersFrom = (sent: unknown): DeskSavedView['fields'] =>
  Object.fromEntries(
    Object.entries(Object(sent))
      .slice(0, 30)
      .map(([name, value]) => [text(name, 40), typeof value === 'boolean' ? value : text(value, 200)]),
  );

export const changeDesk = (
  town: Town,
  account: Account,
  sent: Record<string, unknown>,
): DeskPreferences & Partial<PinAnswer> => {
  const desk = deskOf(town, account.id);
  const show = () => showAtWork(town, account, text(sent.id)).show.id;
  const view = () => desk.views.find(({ id }) => id === sent.id) ?? refuse(404, 'This saved view no longer exists.');
  const without = <Item>(items: Item[], item: Item) => items.filter((one) => one !== item);
  const actions = {
    // The default argument runs when the action is called, so show() is looked up for the chosen
    // action alone. Pinning is a toggle: with pins a and b, sending b leaves a and answers pinned
    // false.
    pin(id = show()) {
      desk.pins = desk.pins.includes(id) ? without(desk.pins, id) : [...desk.pins, id];
      return { pinned: desk.pins.includes(id) };
    },
    visit(id = show()) {
      // A show opened again moves to the front instead of appearing twice: a, b, c becomes c, a,
      // b. A seventh show pushes out the oldest.
      desk.recent = [id, ...without(desk.recent, id)].slice(0, 6);
    },
    /** Saving under an existing name replaces the filters of that view. */
    'save-view'(name = text(sent.name, 65) || refuse(400, 'Give this view a name.')) {
      const held = desk.views.find((one) => one.name === name);
      const fields = filtersFrom(sent.fields);
      if (held) held.fields = fields;
      else if (desk.views.length >= mostViews) refuse(400, `Keep up to ${mostViews} views. Remove one first.`);
      else desk.views.push({ id: crypto.randomUUID(), name, pinned: false, fields });
    },
    'pin-view'(held = view()) {
      held.pinned = !held.pinned;
    },
    'delete-view'() {
      desk.views = without(desk.views, view());
    },
  };
  const told =
    actions[oneOf(Object.keys(actions) as (keyof typeof actions)[], sent.action, 'Choose what to change.')]();
  // Needed for a first change, when deskOf made a desk that the map does not know yet.
  town.desks.set(account.id, desk);
  return { views: desk.views, ...(told as PinAnswer | undefined) };
};

export const routes = new Hono<Env>()
  .get('/workspace/desk/preferences', (call) =>
    call.json({ views: deskOf(call.var.town, member(call).id).views } satisfies DeskPreferences),
  )
  .post('/workspace/desk/preferences', async (call) => {
    const { town } = call.var;
    const account = crewMember(call);
    const sent = await body(call);
    // The change is handed to once together with the request id, because pin and pin-view are
    // toggles and a second run would undo the first.
    return call.json(await once(town, account, sent.requestId, () => changeDesk(town, account, sent)));
  });

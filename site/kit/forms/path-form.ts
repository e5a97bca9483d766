/**
 * Forms that are sent to their own path: a single form row handles a whole desk. The body has the form's fields as
 * texts, and a table of rules has the differences between paths.
 */
import type { ScreenHelpers } from '../room.ts';
import { drawAfterWrite, type Redrawing } from './after-write.ts';
import { goOn, type ListedIn, type Sending, sending } from './form-sender.ts';

/** A form that is being sent. */
export interface Post {
  readonly path: string;
  readonly form: HTMLFormElement;
  readonly data: FormData;
  readonly requestId: string;
  body: Record<string, unknown>;
}

type Answer = Record<string, unknown>;

/** Returns the value to send for a field; `undefined` leaves the field out. */
export type Conversion = (name: string, post: Post) => unknown;

export interface PathRule {
  /** A whole path, a star with the end of a path, or a function. Without it, the rule applies to every form. */
  when?: string | ((post: Post) => unknown);
  fields?: Readonly<Record<string, Conversion>>;
  /** Changes the body where a single field's conversion is not enough. Throws to refuse the form. */
  convert?(post: Post): unknown;
  /** The server's path. */
  to?(post: Post): string;
  /** Replaces the single POST. */
  send?(post: Post): Promise<unknown>;
  /** Shown once the page displays what was saved. An empty text shows nothing. */
  message?: string | ((post: Post, answer: Answer) => string | undefined);
  success?: boolean;
  /** The write changes the session, so the page is redrawn even if the reader has opened another one. */
  session?: boolean;
  /** The address to open instead of redrawing the page. */
  next?(post: Post, answer: Answer): string | false | undefined;
  /** As in other form rows. */
  listedIn?: ListedIn;
  /** Runs after the page was redrawn at the same address. */
  drawn?(post: Post, answer: Answer): unknown;
}

interface PathForms {
  pathOf(form: HTMLFormElement): string | undefined;
  /**
   * All matching rules convert, in order, and run their `drawn`. `listedIn` comes from the first rule that has one,
   * every other property from the last.
   */
  rules: readonly PathRule[] | (() => readonly PathRule[]);
  /**
   * After a conflict the page is `drawn` from the newest record, or `kept` if its status line or a button offers that
   * record.
   */
  onConflict?: 'drawn' | 'kept';
  /** Shows a message somewhere else than in the toast. Runs before the page at `hash` is drawn. */
  tell?(message: string, hash: string): void;
}

/* ---- Conversions ---- */

export const list: Conversion = (name, { data }) => data.getAll(name);
/** Whether a checkbox is ticked. Left out if the form has no such checkbox. */
export const ticked: Conversion = (name, { form, data }) =>
  form.elements.namedItem(name) ? data.has(name) : undefined;
export const trueIfTicked: Conversion = (name, { data }) => data.has(name) || undefined;
export const is =
  (value: string): Conversion =>
  (name, { body }) =>
    body[name] === value;
export const number: Conversion = (name, { body }) => (name in body ? Number(body[name]) : undefined);

/** The text entries of a form. If a name is repeated, the last one counts. */
export const entriesOf = (data: FormData): Record<string, string> =>
  Object.fromEntries([...data].filter((entry): entry is [string, string] => typeof entry[1] === 'string'));

/* ---- The form row ---- */

const fits = ({ when }: PathRule, post: Post): unknown => {
  if (typeof when !== 'string') return when ? when(post) : true;
  return when.startsWith('*') ? post.path.endsWith(when.slice(1)) : post.path === when;
};

const rulesFor = (rules: PathForms['rules'], post: Post): PathRule[] =>
  (typeof rules === 'function' ? rules() : rules).filter((rule) => fits(rule, post));

/**
 * The form row of a desk with many small forms.
 *
 *     pathForm(shell, {
 *       pathOf: (form) => form.dataset.deskForm,
 *       rules: [
 *         { to: ({ path }) => `/workspace/desk${path}`, fields: { taskIds: list }, message: 'Saved.' },
 *         { when: '/audits', fields: { immediate: is('1') } },
 *         { when: '/plans', next: (_, answer) => path`#/production/${answer.eventId}` },
 *       ],
 *     });
 */
export const pathForm = (
  shell: Pick<ScreenHelpers, 'api' | 'go'> & Redrawing,
  { pathOf, rules, onConflict = 'drawn', tell }: PathForms,
): Sending<unknown> =>
  sending({
    async send(form: HTMLFormElement, data: FormData, requestId: string) {
      const post: Post = { path: pathOf(form) ?? '', form, data, requestId, body: entriesOf(data) };
      const fitting = rulesFor(rules, post);
      const { hash } = location;
      for (const { fields = {}, convert } of fitting) {
        for (const [name, conversion] of Object.entries(fields)) {
          post.body[name] = conversion(name, post);
          if (post.body[name] === undefined) delete post.body[name];
        }
        await convert?.(post);
      }
      const own = fitting.findLast(({ send }) => send)?.send;
      const route = fitting.findLast(({ to }) => to)?.to?.(post) ?? post.path;
      const answer = await (own ? own(post) : shell.api(route, 'POST', { ...post.body, requestId }));
      return { post, fitting, hash, answer: (answer ?? {}) as Answer };
    },
    async saved({ post, fitting, hash, answer }, form) {
      const last = <Said>(ask: (rule: PathRule) => Said | undefined) =>
        fitting.map(ask).findLast((said) => said !== undefined);
      const message = last(({ message }) => (typeof message === 'function' ? message(post, answer) : message)) ?? '';
      const next = last((rule) => rule.next?.(post, answer) || undefined);
      // If the person has opened another page in the meantime, only show the message.
      const isHere = location.hash === hash;
      const toasted = tell && isHere ? '' : message;
      if (isHere) tell?.(message, next ?? hash);
      const session = last((rule) => rule.session) ?? false;
      if (next || !(isHere || session)) {
        if (next) goOn(form, next, shell.go);
        return toasted && shell.toast(toasted);
      }
      const isDrawn = await drawAfterWrite(shell, {
        message: toasted,
        success: last(({ success }) => success) ?? false,
        session,
      });
      if (isDrawn && location.hash === hash) for (const rule of fitting) rule.drawn?.(post, answer);
    },
    onConflict,
    listedIn(form) {
      const data = new FormData(form);
      const post: Post = { path: pathOf(form) ?? '', form, data, requestId: '', body: entriesOf(data) };
      return rulesFor(rules, post).find(({ listedIn }) => listedIn)?.listedIn;
    },
  });

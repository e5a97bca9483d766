/**
 * Forms that are posted by their path: one form row serves a whole desk. The body is the form's entries as texts, and
 * whatever differs from path to path is a row in a table of rules.
 */
import type { ScreenHelpers } from '../room.ts';
import { drawAfterWrite } from './after-write.ts';
import { goOn, type ListedIn, type Sending, sending } from './form-sender.ts';

/** A form on its way. */
export interface Post {
  readonly path: string;
  readonly form: HTMLFormElement;
  readonly data: FormData;
  readonly requestId: string;
  body: Record<string, unknown>;
}

type Answer = Record<string, unknown>;

/** What is sent under a field's name; `undefined` leaves it out. */
export type Conversion = (name: string, post: Post) => unknown;

export interface PathRule {
  /** A whole path, an ending after a star, or a test. Without one the rule is for every form. */
  when?: string | ((post: Post) => unknown);
  fields?: Readonly<Record<string, Conversion>>;
  /** What no single field says: it changes the body, or refuses it by throwing. */
  convert?(post: Post): unknown;
  /** The server's path. */
  to?(post: Post): string;
  /** In place of the one POST. */
  send?(post: Post): Promise<unknown>;
  /** Said once the page shows what was saved; the empty text says nothing. */
  message?: string | ((post: Post, answer: Answer) => string | undefined);
  success?: boolean;
  /** The address to go on to, in place of drawing the page again. */
  next?(post: Post, answer: Answer): string | false | undefined;
  /** As of any form. */
  listedIn?: ListedIn;
  /** The page was drawn again at the same address. */
  drawn?(post: Post, answer: Answer): unknown;
}

interface PathForms {
  pathOf(form: HTMLFormElement): string | undefined;
  /** Every rule that fits converts, in order; in all else the last one that has something to say decides. */
  rules: readonly PathRule[] | (() => readonly PathRule[]);
  /** After a conflict the page is `drawn` from the newest record, or `kept`, as a live line or a button offers that. */
  conflict?: 'drawn' | 'kept';
  /** Where a message goes, when not into the toast. It is called before the page at `hash` is drawn. */
  tell?(message: string, hash: string): void;
}

/* ---- Conversions ---- */

export const list: Conversion = (name, { data }) => data.getAll(name);
/** Whether a box is ticked; left out where the form has none. */
export const ticked: Conversion = (name, { form, data }) =>
  form.elements.namedItem(name) ? data.has(name) : undefined;
export const trueIfTicked: Conversion = (name, { data }) => data.has(name) || undefined;
export const is =
  (value: string): Conversion =>
  (name, { body }) =>
    body[name] === value;
export const number: Conversion = (name, { body }) => (name in body ? Number(body[name]) : undefined);
/** The lines of a text, trimmed, without the empty ones. */
export const lines: Conversion = (name, { body }) =>
  String(body[name] ?? '')
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);

/** The text entries of a form; of a repeated name the last. */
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
  shell: Pick<ScreenHelpers, 'api' | 'render' | 'toast' | 'go'>,
  { pathOf, rules, conflict = 'drawn', tell }: PathForms,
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
      // Whoever has turned to another page meanwhile only hears of it.
      const isHere = location.hash === hash;
      const toasted = tell && isHere ? '' : message;
      if (isHere) tell?.(message, next ?? hash);
      if (next || !isHere) {
        if (next) goOn(form, next, shell.go);
        return toasted && shell.toast(toasted);
      }
      const isDrawn = await drawAfterWrite(shell, {
        message: toasted,
        success: last(({ success }) => success) ?? false,
      });
      if (isDrawn && location.hash === hash) for (const rule of fitting) rule.drawn?.(post, answer);
    },
    onConflict: conflict,
    listedIn(form) {
      const data = new FormData(form);
      const post: Post = { path: pathOf(form) ?? '', form, data, requestId: '', body: entriesOf(data) };
      return rulesFor(rules, post).find(({ listedIn }) => listedIn)?.listedIn;
    },
  });

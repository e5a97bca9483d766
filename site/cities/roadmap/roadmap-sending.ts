/** Sends the forms of the five workflows. */

import { path } from '../../kit/answers.ts';
import { list, number, type PathRule, type Post, pathForm, trueIfTicked } from '../../kit/forms/path-form.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { instantOf } from '../../kit/time/local-date-time.ts';

/**
 * A form without the attribute yields an empty action, which no `is(...)` rule here matches.
 */
const actionOf = ({ form }: Post): string => form.dataset.roadmapForm ?? '';
const is = (action: string) => (post: Post) => actionOf(post) === action;

const selections = (name: string, { data }: Post) =>
  data.getAll(name).map((value) => {
    // Splits only at a last bar that has nothing but digits after it, so an id may hold bars
    // itself: `a|b|12` gives the id `a|b` and the revision 12.
    const [id, revision] = String(value).split(/\|(?=\d+$)/);
    return { id, revision: Number(revision) };
  });

const rules: PathRule[] = [
  {
    fields: {
      // The prefix only tells the forms apart on the page: `prompt-create` is sent as `create`,
      // while `series` stays as it is.
      action: (_, post) => actionOf(post).replace(/^prompt-/, ''),
      revision: number,
      consent: trueIfTicked,
      rightsConfirmed: trueIfTicked,
      captionConfirmed: trueIfTicked,
    },
    message: 'Saved.',
  },
  {
    when: is('series'),
    fields: { eventIds: list },
    next: (post, { id }) => post.path.endsWith('/new') && path`#/series/${String(id)}?manage=1`,
  },
  { when: '/entry/show-series/new', listedIn: ['Show series', '#/series?manage=1'] },
  { when: '/entry/community-prompts/new', listedIn: ['Community prompts', '#/prompts'] },
  {
    when: is('prompt-create'),
    fields: { closesAt: (name, { data }) => instantOf(data, name) },
    next: (_, { id }) => path`#/prompts/${String(id)}`,
  },
  { when: is('prompt-recap'), fields: { selections } },
  {
    when: is('learning'),
    // Only checks, and returns nothing. A title of blanks counts as no title, so it passes without
    // a next show.
    convert({ body: { title, nextId } }) {
      if (String(title ?? '').trim() && !nextId)
        throw new Error('Choose the next show for this action, or clear its title.');
    },
  },
];

export const roadmapSending = (shell: ScreenHelpers) =>
  pathForm(shell, {
    pathOf: (form) => form.dataset.path,
    rules: [
      ...rules,
      {
        // Forms whose action starts with `clip-` do not take this PUT. `requestId` is spread in
        // last, so it wins over a body field of the same name.
        when: (post) => !actionOf(post).startsWith('clip-'),
        send: ({ path: route, body, requestId }) => shell.api(route, 'PUT', { ...body, requestId }),
      },
    ],
  });

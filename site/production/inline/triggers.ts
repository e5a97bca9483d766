/** Which pages get "Work here" buttons, and where. */
import { decoded } from '../../kit/answers.ts';
import { built, html } from '../../kit/markup.ts';
import { readAddress } from '../../kit/places.ts';
import type { Visit } from '../../kit/room.ts';
import './triggers.css';

const lists = [
  'work/today',
  'work/assignments',
  'work/notifications',
  'work/staff/workload',
  'work/flow/decisions',
  'work/flow/advance',
];

export const listsAssignments = ({ segments }: Visit): boolean =>
  lists.some((path) => readAddress(path, segments) !== undefined);

/** Adds the buttons. A link that already has one gets no second one. */
export const addTriggers = (root: ParentNode): void => {
  for (const link of root.querySelectorAll('a[href^="#/assignment/"]')) {
    // The id must be followed by a query or the end of the address: #/assignment/c?x=1 gives c,
    // while #/assignment/c/files gives nothing and is skipped.
    const id = /^#\/assignment\/([^/?]+)(?:\?|$)/.exec(link.getAttribute('href') ?? '')?.[1];
    // An observer that calls this function again is also told about the buttons added here.
    // Skipping links that have one ends that cycle.
    if (!id || link.nextElementSibling?.hasAttribute('data-inline-task')) continue;
    // The heading of the surrounding entry wins over the link's own words, which may say no more
    // than "Open".
    const title = (
      link.closest('.crew-cal-item')?.querySelector('strong') ??
      link.closest('[data-flow-row]')?.querySelector('h3') ??
      link.closest('.record-row')?.querySelector('.record-title a') ??
      link
    ).textContent?.trim();
    link.after(
      built(
        html` <button type="button" class="inline-task-trigger" data-inline-task="${decoded(id)}" aria-haspopup="dialog" aria-label="Work here on ${title}">Work here</button>`,
      ),
    );
  }
};

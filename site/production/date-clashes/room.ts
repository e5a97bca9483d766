/** Says beside the fields for a show's date and venue what else is on then, before anybody asks or decides. */
import { path } from '../../kit/answers.ts';
import { fill, html, nothing } from '../../kit/markup.ts';
import { note } from '../../kit/parts.ts';
import type { OpenRoom } from '../../kit/room.ts';
import type { DateClashes } from '../../records/production-records.ts';

const valuesOf = (form: HTMLFormElement, ...names: string[]): string[] => {
  const data = new FormData(form);
  return names.flatMap((name) => data.getAll(name).map(String)).filter(Boolean);
};

/** While none of the offered days is chosen, all of them are meant. */
const datesIn = (form: HTMLFormElement): string[] => {
  const chosen = valuesOf(form, 'preferredDates', 'date');
  const offered = form.querySelectorAll<HTMLOptionElement>('select[name="date"] option');
  return chosen.length ? chosen : [...offered].map(({ value }) => value).filter(Boolean);
};

export const openRoom: OpenRoom = ({ api }) => {
  const asked = new WeakMap<Element, string>();

  const check = async (slot: HTMLElement): Promise<void> => {
    const form = slot.closest('form') as HTMLFormElement;
    const show = slot.dataset.dateClashes ?? '';
    const dates = datesIn(form).join();
    const question = path`/workspace/date-clashes?show=${show}&dates=${dates}&venues=${valuesOf(form, 'requestedVenueIds', 'venueId').join()}`;
    if (asked.get(slot) === question) return;
    asked.set(slot, question);
    // Without an answer nothing is claimed, and the next change asks again.
    const { clashes } = dates ? await api<DateClashes>(question).catch(() => ({ clashes: [] })) : { clashes: [] };
    if (asked.get(slot) !== question) return;
    const lines = html`<ul>${clashes.map((line) => html`<li>${line}</li>`)}</ul>`;
    fill(slot, clashes.length ? note('warning', lines, { title: 'Also on that day' }) : nothing);
  };

  const checkIn = (root: ParentNode): void => {
    for (const slot of root.querySelectorAll<HTMLElement>('[data-date-clashes]')) check(slot);
  };

  const name = 'date clashes';
  return {
    name,
    listeners: [{ on: 'change', hook: 'form:has([data-date-clashes])', run: checkIn }],
    steps: [
      { at: 'start', name, run: () => document.addEventListener('kx-fields-drawn', () => checkIn(document)) },
      { at: 'drawn', name, run: ({ root }) => checkIn(root) },
    ],
  };
};

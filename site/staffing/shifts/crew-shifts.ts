/** The shift pages, with the data that they load. */
import { path } from '../../kit/answers.ts';
import type { Markup } from '../../kit/markup.ts';
import { withQuery } from '../../kit/return-links.ts';
import type { Visit } from '../../kit/room.ts';
import type { CrewShift, ShiftList, ShiftOptions, ShiftSwapList } from '../../records/shift-records.ts';
import { createShiftForms, findReplacements, type Helpers } from './shift-forms.ts';
import type { Place } from './shift-frame.ts';
import { shiftListPage } from './shift-list.ts';
import { shiftPage } from './shift-page.ts';
import { swapsPage } from './shift-swaps.ts';

/**
 * Builds the shift screens and their forms around one shell. The list, the single shift and the
 * swaps go through `page`, which reads the answer and the shift options and hands both to a
 * drawing function. The editor reads an existing shift before the options, because these depend on
 * the show of that shift. It leaves a binder in `bindEditor`, which `mount` applies to the form,
 * so `mount` has to run once the drawn markup is in the root.
 */
export const createCrewShiftsUI = (shell: Helpers) => {
  const { api, state, go } = shell;
  /** Binds the editor that was drawn last. */
  let bindEditor: ((form: HTMLFormElement) => void) | undefined;

  const placeOf = ({ hash, query }: Visit): Place => ({
    hash,
    query,
    positions: Boolean(state.session.workspace?.workAreas?.positions),
  });
  const optionsFor = (show?: string | null) =>
    api<ShiftOptions>(`/workspace/shifts/options${show ? path`?eventId=${show}` : ''}`);
  const readShift = (id: string) => api<CrewShift>(path`/workspace/shifts/${id}`);

  const page =
    <Answer, Places = unknown>(
      read: (visit: Visit<Places>) => Promise<Answer>,
      draw: (place: Place, answer: Answer, options: ShiftOptions) => Markup,
    ) =>
    async (visit: Visit<Places>): Promise<Markup> => {
      // The two requests start together, and a failure of either one fails the page. The options
      // follow the `show` in the address, not the answer.
      const [answer, options] = await visit.fresh(Promise.all([read(visit), optionsFor(visit.query.get('show'))]));
      return draw(placeOf(visit), answer, options);
    };

  const editor = async (visit: Visit, id?: string): Promise<Markup> => {
    const read = async () => {
      const shift = id ? await readShift(id) : undefined;
      // This stops an editor for somebody who does not manage the shift before any options are
      // requested. A new offer has no such flag and is checked by its list of shows instead.
      if (shift && !shift.manager) throw new Error('Show staffing access is required.');
      const options = await optionsFor(shift?.eventId ?? visit.query.get('show'));
      if (!shift && !options.shows.length)
        throw new Error('Show staffing assignment access is required to send an offer.');
      return { shift, options };
    };
    // The editor's code is loaded alongside its data, so neither waits for the other.
    const [{ shift, options }, { editorPage, mountEditor }] = await visit.fresh(
      Promise.all([read(), import('./shift-editor.ts')]),
    );
    // The binder keeps the options of this drawing, so the form is mounted with the same members
    // that it was drawn with.
    bindEditor = (form) => mountEditor(form, options, go);
    return editorPage(placeOf(visit), options, shift);
  };

  return {
    list: page(({ query }) => api<ShiftList>(withQuery('/workspace/shifts', query)), shiftListPage),
    shift: page(({ params: { shift } }: Visit<{ shift: string }>) => readShift(shift), shiftPage),
    swaps: page(() => api<ShiftSwapList>('/workspace/shifts/swaps'), swapsPage),
    editor,
    forms: createShiftForms(shell),
    findReplacements: (button: HTMLElement) => findReplacements(shell, button as HTMLButtonElement),
    mount(root: HTMLElement): void {
      const form = root.querySelector<HTMLFormElement>('[data-shift-editor]');
      // Pages without the editor form leave the binder unused, even if an earlier drawing has set
      // one.
      if (form) bindEditor?.(form);
    },
  };
};

export type CrewShiftsUI = ReturnType<typeof createCrewShiftsUI>;

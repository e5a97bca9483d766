/** The things on a cover that can be played with: knobs, faders, emblems and the footswitch. */
import type { ScreenHelpers } from '../../kit/room.ts';
import type { BookDesign } from '../../records/book-design-records.ts';
import { createPedalControls } from '../cover/community-pedal-controls.ts';
import { createCoverSettings } from '../cover/cover-settings.ts';
import { activateCoverEmblem } from '../cover/scene-book-emblems.ts';
import { accessOf } from './own-book.ts';

/** Long enough to see the lamp come on. */
const CLICK_MS = 150;

export const createCoverPlay = ({ api, state, toast }: ScreenHelpers) => {
  const ownerCanStyleCover = (): boolean => {
    const access = accessOf(state);
    const { material, emblem } = state.s.profile?.bookDesign?.cover ?? {};
    if (access === true) return true;
    return (
      (material === 'stompbox' && access.includes('book:material:stompbox')) || access.includes(`book:emblem:${emblem}`)
    );
  };

  const needs = { api, report: toast, active: () => (ownerCanStyleCover() ? (state.s.profile?.id ?? '') : '') };
  const keep = (member: string, saved: Partial<BookDesign>): void => {
    const { id, bookDesign } = state.s.profile ?? {};
    if (id === member && bookDesign) Object.assign(bookDesign, saved);
  };
  const controls = createPedalControls(document.body, {
    ...needs,
    save: (member, coverControls) => keep(member, { coverControls }),
  });
  const toggles = createCoverSettings<boolean>({
    ...needs,
    action: 'cover-toggles',
    save: (member, { coverToggles = {} }) => keep(member, { coverToggles }),
  });

  return {
    /** How the own cover stands now, with what is not saved yet. */
    ownSettings: (member: string, design?: BookDesign) => ({
      pedalEditable: ownerCanStyleCover(),
      coverControls: controls.settings(member, design?.coverControls),
      coverToggles: toggles.settings(member, design?.coverToggles),
    }),
    pressEmblem(button: HTMLElement): void {
      const on = activateCoverEmblem(button);
      if (on !== undefined && 'saveCoverToggle' in button.dataset)
        toggles.set(button.dataset.coverEmblemAction ?? '', on);
    },
    pressFootswitch(link: HTMLElement): void {
      if ('engaged' in link.dataset) return;
      link.dataset.engaged = '';
      const { hash } = location;
      setTimeout(() => {
        if (location.hash === hash) location.hash = link.getAttribute('href') ?? hash;
      }, CLICK_MS);
    },
  };
};

/** A book's cover, and the things on it that can be played with: knobs, faders, emblems and the footswitch. */

import type { Markup } from '../../kit/markup.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import type { BookDesign } from '../../records/book-design-records.ts';
import type { Profile } from '../../records/profile-records.ts';
import { type CoverOptions, coverMarkup } from '../cover/community-book-cover.ts';
import { createPedalControls } from '../cover/community-pedal-controls.ts';
import { createCoverSettings } from '../cover/cover-settings.ts';
import { activateCoverEmblem } from '../cover/scene-book-emblems.ts';
import { defaultBookDesign } from '../shared/book-paint.ts';
import { openedAwards } from '../shared/sticker-rules.ts';
import { accessOf } from './own-book.ts';

/** Long enough to see the lamp come on. */
const CLICK_MS = 150;

export const createCoverPlay = ({ api, state, toast }: ScreenHelpers) => {
  /** The member's own book as it was last drawn: when the session is read again, it comes without the book's design. */
  let drawn: Profile | undefined;
  const ownerCanStyleCover = (): boolean => {
    const access = accessOf(state);
    const { material, emblem } = (drawn?.id === state.session.profile?.id && drawn?.bookDesign?.cover) || {};
    if (access === true) return true;
    return (
      (material === 'stompbox' && access.includes('book:material:stompbox')) || access.includes(`book:emblem:${emblem}`)
    );
  };

  const needs = { api, report: toast, active: () => (ownerCanStyleCover() ? (state.session.profile?.id ?? '') : '') };
  const keep = (member: string, saved: Partial<BookDesign>): void => {
    const { id, bookDesign } = state.session.profile ?? {};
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
    /** The member's own cover includes settings that are not saved yet. It cannot be changed while it swings open. */
    draw(profile: Profile, owner: boolean, options: CoverOptions): Markup {
      const { cover, coverControls, coverToggles } = profile.bookDesign ?? defaultBookDesign();
      if (owner) drawn = profile;
      const member = owner ? profile.id : '';
      const editable = owner && !options.hinge && ownerCanStyleCover();
      return coverMarkup(cover, openedAwards(profile), {
        controls: controls.settings(member, coverControls),
        toggles: toggles.settings(member, coverToggles),
        editable,
        saveEmblemToggle: editable,
        bound: true,
        ...options,
      });
    },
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

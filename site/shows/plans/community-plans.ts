/** Saved shows, going plans, sharing and calendars for members. */
import { messageOf } from '../../kit/answers.ts';
import { keepFocusOnPress, whileDisabled } from '../../kit/forms/disabling.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { goingForm, openGoingPlan } from './going-plan.ts';
import { say } from './plans-parts.ts';
import { createSavedShows } from './saved-shows.ts';
import { createSharing } from './share-show.ts';
import { createShowCalendars } from './show-calendars.ts';

export type PlansExperience = ReturnType<typeof createPlansExperience>;

/**
 * Joins the three parts for saved shows, sharing and calendars with the going plan. Buttons reach
 * them through `act` by the name in `data-plans-action`; pages, forms and other rooms use the
 * returned members.
 */
export const createPlansExperience = (shell: ScreenHelpers) => {
  const { dialog, toast } = shell;
  const saved = createSavedShows(shell);
  const sharing = createSharing(shell);
  const calendars = createShowCalendars(shell);
  const going = (show: string) => openGoingPlan(shell, show);

  // Verbs by the name in `data-plans-action`. The spreads come last, so a part that brings a verb
  // of the same name replaces the one above it.
  const verbs: Record<string, (id: string) => unknown> = {
    going,
    calendar: calendars.open,
    ...saved.verbs,
    ...sharing.verbs,
    ...calendars.verbs,
  };

  keepFocusOnPress(
    '[data-plans-action], :is([data-going-form], [data-subscription-form], [data-public-calendar]) button',
  );

  return {
    page: saved.page,
    going,
    share: sharing.open,
    calendar: calendars.open,
    forms: { going: goingForm(shell), ...calendars.forms },

    /** Runs the action of a button. A failure is shown in the open dialog, or as a toast. */
    async act(button: HTMLButtonElement): Promise<void> {
      const { plansAction = '', id = '' } = button.dataset;
      try {
        // The async wrapper also turns a verb that throws at once into a rejection, so the button
        // is released and the failure is caught below. An unknown verb does nothing.
        await whileDisabled([button], async () => verbs[plansAction]?.(id));
      } catch (failure) {
        const message = messageOf(failure);
        const place = dialog.open ? dialog : document.querySelector('.plans-device');
        // `say` returns `false` if the place has no status line. The toast then makes sure that
        // the message is seen.
        if (!place || !say(place, message)) toast(message);
      }
    },
  };
};

import { landing } from './landing.ts';
import { measure } from './measure.ts';
import { noteDeparture } from './return-point.ts';
import { showPage } from './show-row.ts';

const leaveFor = (id: string): void => {
  noteDeparture(id);
  location.assign(showPage(id));
};

/** Opens a show's dialog. For a sneak peek, or if the dialog cannot load, it goes to the show's own page. */
export const openShow = async (id: string): Promise<void> => {
  const show = landing.shows.find((other) => other.id === id);
  if (!show) return;
  if (show.teaser) return leaveFor(id);
  measure((analytics) => analytics.showView(show));
  const dialog = await import('./show-dialog.ts').catch(() => undefined);
  if (dialog) dialog.showDialog(show);
  else leaveFor(id);
};

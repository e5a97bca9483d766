/**
 * The form that adds several artists to the bill, with the dialog that creates a band. It brings the roster picker, so
 * the booking tab fetches it after its first drawing and imports nothing of it.
 */

import {
  bindLineupSelection,
  lineupBatchFields,
  newRosterArtistDialog,
  offerToBand,
} from '../../booking/shared/lineup-selection.ts';
import { binding, genreKey } from '../../booking/shared/picker-parts.ts';
import { hiddenField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { unfold } from '../../kit/page/unfold.ts';
import { formFrame } from '../../kit/parts.ts';
import type { ShowOperationsView as View } from '../../records/operations-records.ts';
import { confirmationLabel, documents, type Fields, fieldGrid } from '../shared/agency-form.ts';
import { showPath } from '../shared/agency-markup.ts';

bindLineupSelection(document.body);

/** Chooses a band in the form under `around`, in order to make it an offer. */
export const askBand = (around: Element | null, band: string): void => {
  const form = around?.querySelector<HTMLFormElement>('[data-lineup-batch]');
  if (!form) return;
  unfold(form);
  offerToBand(form, band);
};

const offerFromBill = (asked: HTMLElement): void =>
  askBand(asked.closest('.agency-panel'), asked.dataset.offerTo ?? '');

binding([['click', '[data-offer-to]', offerFromBill]])(document.body);

export const lineupBatch = (view: View, offerFields: Fields): Markup => {
  const { offers, artists, showGenres, rosterGenres, revision } = view;
  const isOnBill = ({ id, name }: { id: string; name: string }) =>
    offers.some(
      ({ rosterId, data }) => rosterId === id || data.artistId === id || genreKey(data.name) === genreKey(name),
    );
  const [slot, status, expires, followUp, guarantee, ...confirmation] = offerFields;
  const route = showPath(view, 'offers');
  const genres = JSON.stringify(showGenres.map((genre) => genre.toLowerCase()));
  return html`${formFrame({
    attributes: html`data-agency-form="${route}" data-key="${route}" data-lineup-batch data-show-genres="${genres}"`,
    body: [
      hiddenField('revision', revision),
      lineupBatchFields({
        candidates: artists.filter((artist) => !isOnBill(artist)),
        showGenres,
        taken: offers.map(({ data }) => data),
        rowFields: fieldGrid([slot, status, guarantee], { slot: 'primary', status: 'candidate' }),
        moreFields: fieldGrid([expires, followUp, ...confirmation]),
        confirmation: { label: confirmationLabel, accept: documents },
      }),
    ],
  })}${newRosterArtistDialog(rosterGenres, { lineup: true })}`;
};

/**
 * The form that adds several artists to the bill, with the dialog that creates a band. It includes the roster picker,
 * so the booking tab loads it after its first drawing and must not import it directly.
 */

import {
  bindLineupSelection,
  lineupBatchFields,
  newRosterArtistDialog,
} from '../../booking/shared/lineup-selection.ts';
import { genreKey } from '../../booking/shared/picker-parts.ts';
import { hiddenField } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { formFrame } from '../../kit/parts.ts';
import type { ShowOperationsView as View } from '../../records/operations-records.ts';
import { confirmationLabel, documents, type Fields, fieldGrid } from '../shared/desk-form.ts';
import { showPath } from '../shared/desk-parts.ts';

bindLineupSelection(document.body);

export const lineupBatch = (view: View, offerFields: Fields): Markup => {
  const { offers, artists, showGenres, rosterGenres, revision, confirmedBands } = view;
  const isOnBill = ({ id, name }: { id: string; name: string }) =>
    offers.some(
      ({ rosterId, data }) => rosterId === id || data.artistId === id || genreKey(data.name) === genreKey(name),
    );
  const route = showPath(view, 'offers');
  const genres = JSON.stringify(showGenres.map((genre) => genre.toLowerCase()));
  return html`${formFrame({
    attributes: html`data-agency-form="${route}" data-key="${route}" data-lineup-batch data-show-genres="${genres}"`,
    body: [
      hiddenField('revision', revision),
      lineupBatchFields({
        candidates: artists.filter((artist) => !isOnBill(artist)),
        showGenres,
        confirmed: confirmedBands,
        taken: offers.map(({ data }) => data),
        rowFields: fieldGrid(offerFields, { slot: 'primary', status: 'candidate' }),
        confirmation: { label: confirmationLabel, accept: documents },
      }),
    ],
  })}${newRosterArtistDialog(rosterGenres, { lineup: true })}`;
};

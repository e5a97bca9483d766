/** The promo kits that were shared with a band. */

import { path } from '../../kit/answers.ts';
import { html, type Value } from '../../kit/markup.ts';
import { actions, cards, emptyLine, linkButton, panel } from '../../kit/parts.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import type { ArtistKit, ArtistKits } from '../../records/promotion-records.ts';
import { backToArtists } from '../shared/ways-back.ts';
import { exportCards, factList } from './facts-and-exports.ts';
import { backToKits, captionText, heading, kitsHref, paging } from './marketing-markup.ts';

/**
 * Builds the two pages for material that was shared with one band: a list of its kits, and one kit
 * in full. Both functions only turn loaded data into markup; marketing-views.ts requests the data
 * and passes in the band from the address. The list links each kit to `/pack/<id>` below
 * `kitsHref(band)`, and the kit page leads back to that same list address.
 */
export const kitList = ({ artist, rows }: ArtistKits, band: string, hash: string): Value => [
  heading(`${artist.name} / promo kits`, { back: backToArtists }),
  rows.items.length
    ? cards(
        rows.items.map(({ id, version, event }) =>
          panel(event.title, actions(linkButton(kitsHref(band) + path`/pack/${id}`, 'Open approved kit')), {
            line: `${deviceLabel(event.date)} / pack v${version}`,
          }),
        ),
      )
    : emptyLine('No current kits have been explicitly shared with this artist.'),
  paging(rows, hash),
];

/**
 * `artist` is the band part of the address, as `packPlace` passes it, and serves only the way
 * back. A channel with empty copy keeps its heading and shows 'Not supplied' below it.
 */
export const kitPage = ({ event, copy, assets, notice }: ArtistKit, artist: string): Value => [
  heading(`${event.title} / approved promo kit`, { back: backToKits(artist), show: event }),
  panel('Current show facts', factList(event)),
  panel(
    'Approved copy',
    Object.entries(copy).map(
      ([channel, text]) => html`<h3>${channel}</h3>${text ? captionText(text) : emptyLine('Not supplied')}`,
    ),
  ),
  panel('Licensed exports', exportCards(assets)),
  html`<p class="hint as-typed">${notice}</p>`,
];

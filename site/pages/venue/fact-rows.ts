/** A venue's facts and location, for its own page and for the pages of its shows. */
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import type { VenueFact } from '../../records/page-records.ts';
import type { VenuePlace } from '../../records/venue-records.ts';
import { factValue, provenance, unknownFact } from '../shared/venue-facts.ts';
import './fact-rows.css';

/** " · " and a link; nothing if the address is unsafe. */
const andLink = (address: string | undefined, words: string): Value =>
  httpsAddress(address) && html` · ${outsideLink(address, words)}`;

/** `origin` replaces the name of who confirmed the fact, and the link to the source. */
export const factRow = (label: string, stated: VenueFact | null | undefined, origin?: string): Markup => {
  const fact = stated ?? unknownFact;
  return html`<div data-fact-state="${fact.state}">
    <dt>${label}</dt>
    <dd><strong>${factValue(fact)}</strong> ${fact.state !== 'provided' && fact.detail && html`<p>${fact.detail}</p>`}
      <small>${origin ?? [provenance(fact), andLink(fact.sourceUrl, 'Source')]}</small></dd>
  </div>`;
};

export const factList = (rows: Value, attributes?: Markup): Markup =>
  html`<dl class="venue-facts" ${attributes}>${rows}</dl>`;

/** The texts for unknown values. */
interface Unknown {
  area: string;
  instructions: string;
  address: string;
}

export const locationOf = (venue: VenuePlace, map: string | undefined, unknown: Unknown): Markup => {
  const { address, addressPrivate, generalArea, location, locationInstructions } = venue;
  const area = generalArea || location?.neighborhood || location?.area || location?.municipality || unknown.area;
  const place = addressPrivate
    ? html`<strong>Private location</strong><br>${area}<br>${locationInstructions || unknown.instructions}`
    : address
      ? html`<span>${address}</span>${andLink(map, 'Open map')}`
      : unknown.address;
  return html`<p class="venue-location">${place}</p>`;
};

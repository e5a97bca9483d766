/** A map of the city's boroughs, drawn from their outlines. No map is loaded from another site. */

import { streetMap } from '../../kit/deployment.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import type { MapBorough, MapPoint } from '../../records/borough-records.ts';

const width = 840;
const margin = 20;

export const streetMapLink = outsideLink(streetMap, 'View streets on Google Maps');

interface Spot {
  x: number;
  y: number;
}

/** Converts longitude and latitude to places on the map, so that the city is not distorted at its latitude. */
const projection = (boroughs: readonly MapBorough[]) => {
  const points = boroughs.flatMap(({ ring }) => ring);
  const longitudes = points.map(([longitude]) => longitude);
  const latitudes = points.map(([, latitude]) => latitude);
  const west = Math.min(...longitudes);
  const east = Math.max(...longitudes);
  const south = Math.min(...latitudes);
  const north = Math.max(...latitudes);
  const scale = (width - 2 * margin) / (east - west);
  const stretched = scale / Math.cos((((north + south) / 2) * Math.PI) / 180);
  return {
    height: Math.round((north - south) * stretched) + 2 * margin,
    place: ([longitude, latitude]: MapPoint): Spot => ({
      x: margin + (longitude - west) * scale,
      y: margin + (north - latitude) * stretched,
    }),
  };
};

const middle = (ring: readonly MapPoint[]): MapPoint => {
  const mean = (axis: 0 | 1) => ring.reduce((sum, point) => sum + point[axis], 0) / ring.length;
  return [mean(0), mean(1)];
};

const isInside = ({ x, y }: Spot, outline: readonly Spot[]): boolean =>
  outline.filter((from, at) => {
    const to = outline[(at + 1) % outline.length] as Spot;
    return from.y > y !== to.y > y && x < from.x + ((y - from.y) * (to.x - from.x)) / (to.y - from.y);
  }).length %
    2 ===
  1;

const steps = Array.from({ length: 17 }, (_, at) => (at - 8) * 10);
/** Offsets from the middle of a borough, the shortest first. */
const asides = steps
  .flatMap((x) => steps.map((y) => ({ x, y })))
  .sort((a, b) => Math.hypot(a.x, a.y) - Math.hypot(b.x, b.y));

/** Finds the place closest to the middle where a name crosses no border and covers no venue. */
const nameAt = (centre: Spot, words: string[], outline: Spot[], venues: Spot[]): Spot => {
  const across = Math.max(...words.map(({ length }) => length)) * 6;
  const down = words.length * 11 + 4;
  const fits = ({ x, y }: Spot) =>
    venues.every((venue) => Math.abs(venue.x - x) > across + 6 || Math.abs(venue.y - y) > down + 6) &&
    [-across, 0, across].every((dx) => [-down, down].every((dy) => isInside({ x: x + dx, y: y + dy }, outline)));
  return asides.map(({ x, y }) => ({ x: centre.x + x, y: centre.y + y })).find(fits) ?? centre;
};

/**
 * With a `selection` (the empty text for none), people can choose a borough on the map. Without one, they can look at
 * boroughs and venues.
 */
export const mapMarkup = (boroughs: readonly MapBorough[], selection?: string): Markup => {
  const { height, place } = projection(boroughs);
  const isChooser = selection !== undefined;
  const hook = (name: string, index: number) =>
    isChooser
      ? html`data-borough-choice="${name}" aria-pressed="${String(name === selection)}"`
      : html`data-borough-index="${index}"`;
  const shape = ({ name, ring }: MapBorough, index: number) => {
    const corners = ring.map(place).map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`);
    return html`<polygon points="${corners.join(' ')}" tabindex="0" role="button" aria-label="${name}" ${hook(name, index)}><title>${name}</title></polygon>`;
  };
  const label = ({ name, ring, venues }: MapBorough) => {
    // Each word has a line of its own, so that the name fits into the borough.
    const words = name.split(' ');
    const { x, y } = nameAt(
      place(middle(ring)),
      words,
      ring.map(place),
      (venues ?? []).map(({ point }) => place(point)),
    );
    const line = (word: string, index: number) =>
      html`<tspan x="${x.toFixed(1)}" dy="${index ? 1.05 : 0.35 - (words.length - 1) * 0.525}em">${word}</tspan>`;
    return html`<text y="${y.toFixed(1)}" aria-hidden="true">${words.map(line)}</text>`;
  };
  const drawn = new Set<string>();
  const markers = boroughs.flatMap(({ name: borough, venues }, index) =>
    (venues ?? []).flatMap(({ id, name, point, private: isPrivate }) => {
      if (drawn.has(id)) return [];
      drawn.add(id);
      const { x, y } = place(point);
      // While a borough is chosen, venues do nothing, so they cannot be focused.
      const use = isChooser ? html`role="img"` : html`tabindex="0" role="button"`;
      return html`<circle cx="${x.toFixed(1)}" cy="${y.toFixed(1)}" r="4" class="${isPrivate ? 'private-venue' : 'public-venue'}" ${use} data-borough-index="${index}" aria-label="${name} · ${borough}"><title>${name}</title></circle>`;
    }),
  );
  return html`<svg class="geo-map ${isChooser && 'geo-preference-map'}" viewBox="0 0 ${width} ${height}" preserveAspectRatio="xMinYMin" role="group" aria-label="${
    isChooser ? 'Choose your borough on the map' : 'Morvane Cultural Boroughs and venue locations'
  }">${boroughs.map(shape)}<path class="geo-outline"/>${markers}${boroughs.map(label)}</svg>`;
};

/** Calls `choose` when a shape is clicked or pressed with Enter or the space bar, and outlines the focused shape. */
export const onMapChoice = (root: HTMLElement, hook: string, choose: (shape: SVGElement) => void): void => {
  const shapeAt = ({ target }: Event) => (target as Element).closest<SVGElement>(`.geo-map ${hook}`);
  root.addEventListener('focusin', (event) => {
    const shape = shapeAt(event);
    const corners = shape?.getAttribute('points');
    if (corners) shape?.ownerSVGElement?.querySelector('.geo-outline')?.setAttribute('d', `M${corners}Z`);
  });
  root.addEventListener('click', (event) => {
    const shape = shapeAt(event);
    if (shape) choose(shape);
  });
  root.addEventListener('keydown', (event) => {
    const shape = shapeAt(event);
    if (!shape || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    choose(shape);
  });
};

/** A band's booking record: its figures, their growth, its shows, and the form to override values of the roster. */

import { referenceLink } from '../../cities/shared/reference-markup.ts';
import { path } from '../../kit/answers.ts';
import { area, checked, hiddenField, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { httpsAddress } from '../../kit/outside-link.ts';
import {
  actions,
  button,
  fold,
  foldList,
  formFrame,
  formGrid,
  hint,
  recordList,
  recordRow,
  section,
  submitButton,
  wide,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { pill } from '../../operations/shared/desk-parts.ts';
import type { BandBookingFacts, BandShow, RosterOverrides } from '../../records/contact-records.ts';
import { bandMetricFacts } from './band-metrics.ts';
import { bandGrowthMarkup } from './growth-chart.ts';
import { count, isRecorded, metricLabels } from './metric-words.ts';
import './band-panel.css';

export { bindBandGrowth } from './growth-inspection.ts';

/**
 * Accepts a site path below `/community/media/` or `/assets/` whose segments have only word
 * characters, dots and hyphens, with dots allowed in the last segment alone.
 * `/assets/logos/band.png` is kept as it is. Everything else, including `/assets/my logo.png` with
 * its space, is left to `httpsAddress`. The image in `glance` is drawn only if an address comes
 * back.
 */
const logoAddress = (logo = ''): string =>
  /^\/(?:community\/media|assets)\/(?:[\w-]+\/)*[\w.-]+$/.test(logo) ? logo : httpsAddress(logo);

/**
 * Turns each fact from `bandMetricFacts` into a fold with the figure in its summary and the
 * explanation inside. The label doubles as the `data-key` of the card, so rewording a label
 * changes that key as well. An empty value, such as a null booking contact, is shown as a dash.
 */
const glance = (facts: BandBookingFacts): Markup => {
  const logo = logoAddress(facts.artist.logo);
  return html`<div class="band-glance">
    ${logo && html`<img src="${logo}" alt="${facts.artist.name} logo" referrerpolicy="no-referrer">`}
    <div class="band-metric-cards">${bandMetricFacts(facts).map(
      ([label, value, notes]) =>
        html`<details class="band-metric" data-key="${label}"><summary><small>${label}</small> <strong>${value || '—'}</strong></summary><div>${notes}</div></details>`,
    )}</div>
  </div>`;
};

/**
 * The estimate decides whether a show gets a line at all: a crowd without an estimate gives
 * `false`. An estimate without a crowd still gets one, such as "[Not recorded] counted · 80
 * estimated pull".
 */
const counted = ({ crowd, estimate }: BandShow): string | false =>
  isRecorded(estimate) &&
  `${isRecorded(crowd) ? count(crowd) : '[Not recorded]'} counted · ${count(estimate)} estimated pull`;

const showList = (title: string, shows: readonly BandShow[]): Markup =>
  fold(
    `${title} · ${shows.length}`,
    recordList(
      shows.map((show) =>
        recordRow({ title: show.title, href: show.href, line: counted(show), due: dayLabel(show.date) }),
      ),
      { empty: 'No shows on record.' },
    ),
  );

/**
 * The fields hold only what was overridden, and the current values appear as placeholders. An
 * editor can thus tell an override from a roster value, and saving doesn't turn every current
 * value into an override. `revision` travels with the form so that the request names the entry it
 * was based on.
 */
const overrideForm = ({ artist, manual, revision, reliability, canChangeStatus }: BandBookingFacts): Markup => {
  // Brings a missing value, a single value and a list to one text. Genres `['rock', 'pop']` become
  // "rock, pop", 250 becomes "250", and null or undefined becomes an empty field. A zero is kept,
  // because `??` replaces only null and undefined. Number fields also refuse values below zero in
  // the browser.
  const override = (name: keyof RosterOverrides, label: string, current?: string | number | null, type = 'text') =>
    input(
      name,
      label,
      [manual[name] ?? []].flat().join(', '),
      type,
      html`placeholder="${current}" ${type === 'number' && html`min="0" inputmode="numeric"`}`,
    );
  // Both buttons submit the same form and differ in the `action` they carry. In contacts.ts,
  // `override` starts from `save` and lets an `action` among the form's entries replace it, so
  // `reset` must keep that field name.
  const press = (value: string) => ({ submit: true, name: 'action', value });
  return formFrame({
    attributes: html`data-booking-roster-edit data-key="roster ${artist.id}"`,
    body: [
      hiddenField('revision', revision),
      hint('Enter overrides only where needed. Blank fields use the current roster or calculated value.'),
      formGrid(
        [
          override('name', 'Name', artist.name),
          override('hometown', 'Hometown / local tag', artist.hometown),
          override('genres', 'Genres', artist.genres.join(', ')),
          override('logo', 'Logo HTTPS URL'),
          override('spotify', 'Spotify URL', artist.spotify),
          override('pull', 'Estimated pull', artist.calculatedPull, 'number'),
          override('reliability', 'Reliability out of 100', reliability, 'number'),
          (['listeners', 'local', 'instagram'] as const).map((key) =>
            override(key, metricLabels[key], artist[key], 'number'),
          ),
          canChangeStatus &&
            wide([
              checked('inactive', 'Inactive in booking roster', artist.inactive),
              hiddenField('previousInactive', String(artist.inactive)),
            ]),
          area('contact', 'Booking contact', manual.contact, html`rows="2" placeholder="${artist.contact}"`),
          input('metricsDate', 'Listener snapshot date (optional)', '', 'date'),
          input('reason', 'Reason for change', '', 'text', html`required maxlength="1000"`),
        ],
        { columns: 3 },
      ),
    ],
    actions: [submitButton('Save overrides', press('save')), button('Clear overrides', press('reset'))],
  });
};

/**
 * The class `band-booking-panel` on the root is more than styling: `openSlot` in contacts.ts looks
 * for it to learn whether a slot already holds a panel. An archived band gets no link to its band
 * page, and the edit form is present only with `canEdit`.
 */
export const bandBookingPanel = (facts: BandBookingFacts): Markup => {
  const { id, archived, spotify, instagramUrl } = facts.artist;
  return html`<div class="band-booking-panel stack">
    ${actions([
      !archived && pill(path`#/band/${id}`, 'Band page'),
      referenceLink(spotify, 'Spotify'),
      referenceLink(instagramUrl, 'Instagram'),
    ])}
    ${section('Band at a glance', glance(facts), { level: 3 })}
    ${section('Monthly growth', bandGrowthMarkup(facts.metricHistory), { level: 3 })}
    ${foldList([
      showList('Past K.X shows', facts.past),
      showList('Upcoming K.X shows', facts.upcoming),
      facts.canEdit && fold('Edit roster entry', overrideForm(facts)),
    ])}
  </div>`;
};

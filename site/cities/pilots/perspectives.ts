/** How the private pilot looks to a local fan, a visiting fan, a competing promoter and the city's reviewer. */
import { hiddenFields } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';
import { asTyped, cards, dotted, emptyLine, hint, note, panel, recordList, recordRow, tabs } from '../../kit/parts.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { PersonaPreview, TeamCity } from '../../records/city-records.ts';
import { personas } from '../shared/city-choices.ts';
import { bullets, cityForm, cityHref, intentButton, inWords, keyLabel } from './city-parts.ts';

/**
 * Draws one city's private preview as a chosen persona sees it. `perspectivePage` takes the city
 * and a `PersonaPreview` prepared elsewhere, so nothing here works out what a persona may see; it
 * lays out the fields it is given. `front` draws the branded block and passes the preview's events
 * to `listing`, while the remaining panels are built in place. The page ends with a form that
 * sends back the persona and basis of the same preview, so a recorded review names what was on
 * screen.
 */
const lines = (...texts: string[]): Markup[] => texts.map((text) => html`<p>${text}</p>`);

/**
 * An event without a time still gets its row: an empty `time` reads "Time unknown" between the day
 * and the time zone label.
 */
const listing = ({ title, date, time, timeZone, venue }: PersonaPreview['events'][number]): Markup =>
  panel(
    title,
    [
      [
        html`<p>${dotted(dayLabel(date), time || 'Time unknown', eventLocalTimeLabel(timeZone))}</p>`,
        html`<p>${venue}</p>`,
      ],
      hint('Stable route retained. This listing is still unavailable on the public launch site.'),
    ],
    { level: 3 },
  );

/**
 * An empty brand title falls back to the city's name. The figure needs both `artMode` set to
 * `house_art` and an asset, so an asset kept under another mode stays hidden. The block lacks the
 * `data-city-brand` attribute that `bindSteps` looks for, so it is not redrawn while somebody
 * types.
 */
const front = (
  { brand: { accent, title, description, artMode, artAsset, artCredit }, events }: PersonaPreview,
  name: string,
): Markup =>
  html`<section class="city-brand" style="--city-accent: ${accent}">
    <div><h2 data-brand-title>${title || name}</h2><p data-brand-description>${description}</p></div>
    ${artMode === 'house_art' && artAsset && html`<figure><img src="${artAsset}" alt="Approved house artwork"><figcaption>${artCredit}</figcaption></figure>`}
    ${events.length ? cards(events.map(listing)) : emptyLine('No pilot shows are listed yet.')}
  </section>`;

export const perspectivePage = ({ id, entry }: TeamCity, preview: PersonaPreview): Value => {
  // `eligibility` and `reviewer` may be absent, and their panels then drop out. The reviewer's
  // gaps are flattened to one bullet for each item: label "Team" with two missing items gives two
  // bullets, both starting "Team: ".
  const { persona, notice, basis, scope, resources, artists, eligibility, reviewer } = preview;
  // This is the city's name. Inside the artists' callback `name` is the artist's and hides this
  // one.
  const { name } = entry.identity;
  return [
    tabs(
      'Preview perspective',
      personas.map((key) => ({
        href: `${cityHref(id, 'preview')}?as=${key}`,
        label: keyLabel(key),
        current: key === persona,
      })),
      { level: 2 },
    ),
    note('info', notice, { title: `${inWords(persona)} preview` }),
    panel(
      'Visible scene scope',
      html`<div class="city-pair city-scope">${lines(
        `Browsing: ${name} / private preview`,
        `Home scene: ${scope.homeScene === 'scene-morvane' ? 'Morvane' : name}`,
        scope.identity,
        scope.show,
      )}</div>`,
    ),
    front(preview, name),
    html`<div class="city-pair">${[
      panel(
        'Local public-resource references',
        recordList(
          resources.map(({ url, title, credit, reviewedAt }) =>
            recordRow({
              title: outsideLink(url, title),
              line: `${credit} / reviewed ${dayLabel(reviewedAt, { empty: 'not recorded' })}`,
            }),
          ),
          { empty: 'No maintained public resource reference yet.' },
        ),
      ),
      panel(
        'Touring artist context',
        recordList(
          artists.map(({ name, scopeLabel, otherPublicShows }) =>
            recordRow({
              title: name,
              line: scopeLabel,
              body: [
                hint('One shared artist page and identity.'),
                bullets(otherPublicShows.map(({ title, date }) => `${title} / ${dayLabel(date)} / Morvane`)),
              ],
            }),
          ),
          { empty: 'No touring artist on the current pilot bill.' },
        ),
      ),
    ]}</div>`,
    eligibility && panel('Competing promoter', [asTyped(eligibility.criteria), hint(eligibility.review)]),
    reviewer &&
      panel('City reviewer', [
        lines(`Show/date owner: ${reviewer.owner}`, `Escalation: ${reviewer.escalation}`),
        bullets(reviewer.missing.flatMap(({ label, missing }) => missing.map((item) => `${label}: ${item}`))),
      ]),
    cityForm(
      'perspective',
      [
        hiddenFields({ persona, basis }),
        lines(
          'Record an actual review of this current configuration. Changing setup or team facts invalidates earlier reviews.',
        ),
      ],
      intentButton('review_preview', 'Mark this perspective reviewed'),
    ),
  ];
};

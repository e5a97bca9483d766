/** The route of a street team: its flyer, its stops, and the changes that a lead makes across routes. */
import { withoutNull } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { hiddenField, selectField } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { httpsAddress } from '../../kit/outside-link.ts';
import { button, dotted, emptyLine, fieldset, fold, hint, note, section, sectionHead, stamp } from '../../kit/parts.ts';
import type { StopOutcome, StreetRoute, StreetStop } from '../../records/volunteer-records.ts';
import { actionForm, text } from './task-forms.ts';

/** Each with the state whose colour it has. */
const outcomes: Record<StopOutcome, [label: string, means: string]> = {
  '': ['Still to do', 'todo'],
  delivered: ['Delivered', 'done'],
  declined: ['Venue declined', 'declined'],
  inaccessible: ['Inaccessible', 'incomplete'],
  out_of_stock: ['Out of stock', 'incomplete'],
  unsafe: ['Safety concern', 'blocked'],
  transferred: ['Handed off', 'closed'],
};
/**
 * The choices a worker can record: the five outcomes left without the empty one, which means
 * nothing is recorded yet, and `transferred`, which is not offered as a choice in the stop form.
 */
const recordable = Object.entries(outcomes).flatMap(([key, [label]]) =>
  key && key !== 'transferred' ? [[key, label] as const] : [],
);

/**
 * A stop counts as outstanding until it is delivered or handed off. Declined, inaccessible, out of
 * stock and unsafe stops therefore stay in the count and can still be handed to another route.
 */
const isOutstanding = ({ outcome }: StreetStop): boolean => outcome !== 'delivered' && outcome !== 'transferred';

/** Only `https` addresses and paths of this site become links. */
export const safeAddress = (address = ''): string =>
  /^\/(?![/\\])\S*$/.test(address) ? address : httpsAddress(address);

/**
 * Lines by state of the artwork. A state without an entry is reported as having no approved flyer.
 */
const artLines: Record<string, string> = {
  stop_use: 'Stop using this version. Ask the lead for the current approved flyer.',
  approved: 'Current approved replacement',
  approved_legacy: 'Approved on the agreement',
};

const artwork = ({ art, canAcknowledge }: StreetRoute): Markup => {
  const { state, acknowledged, label, credit, revision, download, href } = art;
  // An acknowledgement changes the line for the plain `approved` state alone, so `stop_use` keeps
  // its warning even if the worker acknowledged that flyer.
  const line =
    state === 'approved' && acknowledged
      ? 'Replacement acknowledged'
      : (artLines[state] ?? 'No approved flyer supplied');
  // An address that `safeAddress` turns down is printed as text, so the worker can still read it
  // but not follow it. A path such as `/files/a.pdf` passes, whereas `//host/a.pdf` fails the path
  // test because a second slash would lead to another site.
  const link = safeAddress(href)
    ? html`<a class="pill" href="${safeAddress(href)}" target="_blank" rel="noopener noreferrer">Open approved flyer</a>`
    : href && hint(href);
  // With `download` set, a button carries the address in `data-vol-artwork`, and the task screen
  // fetches it through `openFile` instead of following a link. The acknowledgement sends the
  // revision on the page, so it names the flyer the worker actually had in view.
  return section(
    'Route artwork',
    [
      note(state === 'stop_use' ? 'warning' : 'info', line, { attributes: html`role="status"` }),
      label && html`<p><strong>${label}</strong> <span class="hint">${dotted(credit, revision)}</span></p>`,
      download ? button('Open approved artwork', { attributes: html`data-vol-artwork="${href}"` }) : link,
      canAcknowledge && actionForm('street_ack', hiddenField('version', revision), 'Acknowledge this replacement'),
    ],
    { level: 4, attributes: html`data-art-state="${state}"` },
  );
};

const stopRow = ({ id, label, outcome, note: written }: StreetStop, canRecord: boolean): Markup => {
  // An outcome that the table does not know is shown as still to do.
  const [words, means] = outcomes[outcome] ?? outcomes[''];
  // A stop without an outcome starts the choice at `delivered`. That is a suggestion in the form;
  // the row itself still says "Still to do" until the form is saved.
  const fields = [
    hiddenField('stopId', id),
    selectField('outcome', `Outcome for ${label}`, recordable, outcome || 'delivered', { attributes: preselected }),
    text('note', 'Private stop note', written, 500),
  ];
  // A handed-off stop keeps its row but loses its form, so its outcome cannot be changed from
  // here. The `about` id tells apart the forms of the stops, which all share one action name.
  return html`<li class="stack tight" data-outcome="${outcome || 'pending'}" data-key="${id}">
    ${sectionHead(label, { level: 4, actions: stamp(means, words), line: written })}
    ${canRecord && outcome !== 'transferred' && actionForm('street_stop', fields, 'Save stop outcome', { about: id, quiet: true })}
  </li>`;
};

/** The value is only the id, so that a tick stays with its stop or route when other things change. */
const boxes = (name: string, legend: string, items: readonly (readonly [id: string, label: string])[]): Markup =>
  fieldset(
    legend,
    items.map(
      ([id, label]) =>
        html`<label class="checkbox-line"><input type="checkbox" name="${name}" value="${id}">${label}</label>`,
    ),
  );

const management = ({ targets = [], assets = [], packageId, stops }: StreetRoute): Markup => {
  const outstanding = stops.filter(isOutstanding);
  // The current route cannot receive its own stops, so it is left out here. The replacement form
  // below does list it, marked "this route", because new artwork may apply to it as well.
  const receivers = targets.filter(({ current }) => !current);
  const replacement = [
    hiddenField('packageId', packageId),
    selectField(
      'assetChoice',
      'Current approved export',
      assets.map(({ id, label }) => [id, label || 'Approved export']),
    ),
    boxes(
      'route',
      'Apply the replacement to selected active routes',
      targets.map(({ id, owner, current }) => [id, current ? `${owner} · this route` : owner]),
    ),
  ];
  const handoff = [
    selectField(
      'routeChoice',
      'Receiving confirmed route',
      receivers.map(({ id, owner }) => [id, owner]),
      '',
      { attributes: preselected },
    ),
    boxes(
      'stop',
      'Outstanding stops to hand off',
      outstanding.map(({ id, label }) => [id, label]),
    ),
  ];
  // The plan is edited as a whole: the present labels, one per line, fill the field. It works on
  // labels and not on ids, unlike the hand-off.
  const plan = text('stops', 'Approved stops, one per line', stops.map(({ label }) => label).join('\n'), 4000, true);
  // The hand-off form needs both an outstanding stop and another route to take it; without either,
  // it is omitted. The replacement form gives way to a hint when there are no assets to choose
  // from.
  return fold(
    'Manage active Street Team routes',
    [
      html`<ul>${targets.map(({ href, owner, acknowledged }) => html`<li><a href="${href}">${owner}</a>${acknowledged && ' · Replacement acknowledged'}</li>`)}</ul>`,
      assets.length
        ? actionForm('street_replace', replacement, 'Assign approved replacement', { quiet: true })
        : hint('Approve a current promotion package with licensed artwork before choosing a replacement.'),
      actionForm('street_plan', plan, 'Save approved stops', { quiet: true }),
      outstanding.length > 0 &&
        receivers.length > 0 &&
        actionForm('street_handoff', handoff, 'Hand off selected stops', { quiet: true }),
    ],
    { attributes: html`data-vol-details="routes"` },
  );
};

export const streetRouteMarkup = (route: StreetRoute): Value => {
  const { stops, canRecord, manage, targets } = route;
  // Uses the same test as the hand-off list, so the count and the list agree. Stops that are
  // delivered, declined and still to do give "2 stops outstanding".
  const left = stops.filter(isOutstanding).length;
  return section(
    'Street Team route',
    [
      artwork(route),
      sectionHead('Stop progress', {
        level: 4,
        line: stops.length > 0 && `${left} ${left === 1 ? 'stop' : 'stops'} outstanding`,
      }),
      stops.length
        ? html`<ol class="street-stops">${stops.map((stop) => stopRow(stop, canRecord))}</ol>`
        : emptyLine('The approved route has no individual stops recorded yet.'),
      manage && Boolean(targets?.length) && management(route),
    ],
    { level: 3 },
  );
};

/** Each chosen item is sent with the revision or version that is on the page. */
export const streetRouteBody = (action: string, data: FormData, route: StreetRoute): object => {
  // Destructuring defaults replace undefined but not null, so the route goes through `withoutNull`
  // before the lists are searched.
  const { revision, targets = [], assets = [] } = withoutNull(route);
  // The form holds ids alone. Looking them up in the route on the page adds the version or
  // revision that belongs to each, and an id that is no longer in the route finds nothing.
  const asset = assets.find(({ id }) => id === data.get('assetChoice'));
  const target = targets.find(({ id }) => id === data.get('routeChoice'));
  const ticked = targets.filter(({ id }) => data.getAll('route').includes(id));
  // Both bodies are built whatever the action is, and the last line picks one. Ticked boxes are
  // read with `getAll`, since several share one name. Inside the map, `revision` is that of the
  // ticked route and hides the outer one.
  const chosen: Record<string, object> = {
    street_replace: {
      assetId: asset?.id,
      version: asset?.version,
      targets: ticked.map(({ id, revision }) => ({ id, revision })),
    },
    street_handoff: { target: target?.id, targetRevision: target?.revision, stopIds: data.getAll('stop') },
  };
  // Plan, acknowledgement and single-stop actions have no entry in `chosen`. Spreading undefined
  // adds nothing, so they send the route's revision beside their plain form fields.
  return { routeRevision: revision, ...chosen[action] };
};

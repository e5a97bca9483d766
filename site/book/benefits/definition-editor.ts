/** The editor of one benefit: what it is, how much there is of it, who hands it over and who may have it. */

import { path } from '../../kit/answers.ts';
import {
  area,
  type Choice,
  checked,
  choiceField,
  input,
  reasonField,
  required,
  selectField,
} from '../../kit/forms/form-controls.ts';
import { goOn } from '../../kit/forms/form-sender.ts';
import { keepPage, textsOf } from '../../kit/forms/form-values.ts';
import { chooses } from '../../kit/forms/implied-choice.ts';
import { searchableSelect } from '../../kit/forms/searchable-pickers.ts';
import { html, type Markup, spaced } from '../../kit/markup.ts';
import { actionBar, formFrame, formGrid, panel, submitButton, wide, workSpace } from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { sceneDayOf } from '../../kit/time/scene-clock.ts';
import type { BenefitOptions, BenefitType, HeldDefinition } from '../../records/benefit-records.ts';
import { benefitSending, formHooks, saveStatus } from './benefit-form.ts';
import { headFromDesk, redemptionsHref, showLabel } from './benefit-words.ts';

/**
 * Draws the form for one benefit definition and turns the submitted form back into the body of a
 * PUT. The page loads the offered options and the stored definition together, and fields lays them
 * out as inputs whose names definitionOf later reads, so those two must change together. The id
 * travels in the form's data-definition attribute and the revision in a hidden input, so sending
 * needs no state outside the form. On a conflict the address is settled first, then the page is
 * kept, then it is rendered again. The pairs below are the stored type and the words shown for it.
 */
const types: [BenefitType, string][] = [
  ['admission', 'Show admission / comp'],
  ['voucher', 'Admission voucher'],
  ['merch', 'Physical item'],
  ['early_access', 'Early access'],
  ['ambassador_eligibility', 'Access review only'],
];

/**
 * The lower bound is fixed at 1, so the browser refuses an empty field or a zero before
 * definitionOf turns the text into a number. The upper bound is the caller's: 10_080 for the hold
 * is seven days in minutes.
 */
const count = (name: string, label: string, value: number, most: number): Markup =>
  input(name, label, value, 'number', html`required min="1" max="${most}"`);

/** A stored instant is shown as its day in the scene, so that saving does not move it. */
const day = (name: string, label: string, value = ''): Markup => input(name, label, sceneDayOf(value), 'date');

/** A stored value that is no longer offered keeps its ticked checkbox. */
const ticks = (name: string, label: string, offered: Choice[], selected: string[] = []): Markup => {
  // The Set drops duplicates, so a value gets one extra checkbox at most. With a and b offered and
  // b, c, c selected, kept is just c, and it comes after the offered ones with its own text as
  // label, because no name is known for it. Without this the next save would lose c, since
  // definitionOf collects ticked boxes only.
  const kept = [...new Set(selected)].filter((value) => !offered.some((choice) => choice.value === value));
  return choiceField(name, label, [...offered, ...kept.map((value) => ({ value, label: spaced(value) }))], {
    selected,
    open: true,
  });
};

/**
 * An undefined benefit becomes an empty object, so the same code draws a new definition and a
 * stored one. For a new one the fallbacks apply: type admission, limit 1, allocation 1 and a hold
 * of 30 minutes.
 */
const fields = (
  options: BenefitOptions,
  { benefit = {}, ...held }: NonNullable<HeldDefinition['definition']>,
): Markup[] => {
  // The account id is what gets submitted; name and username are only the label. The const
  // assertion keeps each pair a tuple instead of a loose array of strings.
  const people = options.people.map(
    ({ id, display_name, username }) => [id, `${display_name} · @${username}`] as const,
  );
  const group = (controls: Markup[]) => panel('', formGrid(controls, { columns: 2 }));
  const shortGroup = (controls: Markup[], columns: 2 | 3) => panel('', formGrid(controls, { columns, short: true }));
  // The input names are a contract with definitionOf. A count renamed only here would be read as
  // null there and sent as 0, and a renamed checkbox would be sent as false, both without an
  // error.
  return [
    group([
      wide(input('name', 'Benefit name', held.name, 'text', html`required maxlength="100"`)),
      area('description', 'Short description', held.description),
      wide(selectField('type', 'Benefit type', types, held.type ?? 'admission')),
      input('provider', 'Provider', benefit.provider, 'text', required),
      input('sponsor', 'Sponsor / optional', benefit.sponsor),
      wide(input('value', 'Exact benefit / quantity or value', benefit.value, 'text', required)),
      area('terms', 'Full terms', held.terms, html`required maxlength="2000"`),
      area('exclusions', 'Exclusions', benefit.exclusions),
    ]),
    shortGroup(
      [
        count('limit', 'Per-member reservation limit', held.limit ?? 1, 10_000),
        count('allocation', 'Total places / physical stock', held.allocation ?? 1, 100_000),
        count('holdMinutes', 'Temporary hold / minutes', benefit.holdMinutes ?? 30, 10_080),
      ],
      3,
    ),
    shortGroup(
      [
        day('reservationDeadline', 'Reserve by / optional Morvane date', benefit.reservationDeadline),
        day('expires', 'Benefit expires / optional Morvane date', held.expires),
        day('usableFrom', 'First usable date / optional', benefit.usableFrom),
        day('usableUntil', 'Last usable date / optional', benefit.usableUntil),
      ],
      2,
    ),
    group([
      checked('plusOne', 'Offer one included guest', benefit.plusOne),
      wide(input('plusOneRules', 'Exact +1 rule', benefit.plusOneRules, 'text', chooses('plusOne'))),
      checked('approval', 'Require staff approval after holder confirmation', benefit.approval),
      selectField('cancellationRule', 'Unused cancellation inventory rule', [
        ['staff_review', 'Staff reviews before returning allocation'],
      ]),
      searchableSelect('fulfillmentOwnerId', 'Fulfillment owner', people, {
        value: benefit.fulfillmentOwnerId ?? '',
        empty: 'Choose an accepted account',
        placeholder: 'Choose an accepted account',
      }),
      area('fulfillment', 'Pickup / delivery / door arrangement', benefit.fulfillment, required),
      wide(input('support', 'Support route / instructions', benefit.support, 'text', required)),
    ]),
    group([
      ticks(
        'eventIds',
        'Eligible shows / required for admission',
        options.events.map((show) => ({ value: show.id, label: showLabel(show) })),
        held.eventIds,
      ),
      ticks(
        'achievementIds',
        'Required accepted stickers / optional',
        options.achievements.map(({ id, name }) => ({ value: id, label: name })),
        held.achievementIds,
      ),
      ticks(
        'roles',
        'Require all selected recognitions / optional',
        options.recognitions.map((value) => ({ value, label: spaced(value) })),
        held.roles,
      ),
    ]),
    group([
      checked('published', 'Make this configured benefit available', held.published),
      reasonField('Configuration / change reason', 1000),
    ]),
  ];
};

/**
 * Top-level and nested values are split the same way as fields reads them, from held and from
 * held.benefit. A checkbox is present in the form data only when ticked, so has gives its boolean,
 * and getAll gives an empty array when no box of a list is ticked. Number is needed because form
 * values arrive as text.
 */
const definitionOf = (data: FormData) => ({
  ...textsOf(data, 'name', 'description', 'type', 'terms', 'expires', 'reason'),
  ...Object.fromEntries(['revision', 'limit', 'allocation'].map((name) => [name, Number(data.get(name))])),
  ...Object.fromEntries(['eventIds', 'achievementIds', 'roles'].map((name) => [name, data.getAll(name)])),
  published: data.has('published'),
  benefit: {
    schema: 1,
    ...textsOf(data, 'provider', 'sponsor', 'value', 'exclusions', 'fulfillmentOwnerId', 'fulfillment', 'support'),
    ...textsOf(data, 'plusOneRules', 'reservationDeadline', 'cancellationRule', 'usableFrom', 'usableUntil'),
    plusOne: data.has('plusOne'),
    approval: data.has('approval'),
    holdMinutes: Number(data.get('holdMinutes')),
  },
});

export const createDefinitionEditor = ({ api, go, readdress, render, toast }: ScreenHelpers) => {
  // Reads back the id that page wrote on the form, so sending and conflict handling address the
  // definition that was drawn, even when its id was made up in the browser.
  const idOf = (form: HTMLFormElement): string => form.dataset.definition ?? '';
  return {
    // With no id asked for, a random one is made before anything is saved, and the definition is
    // requested under it like a stored one. The answer must then still carry a revision, while a
    // missing definition is drawn as an empty object. As the id stays on the form, a second try
    // from the same form goes to the same definition.
    async page(asked: string | undefined): Promise<Markup> {
      const id = asked ?? crypto.randomUUID();
      // Neither request needs the other's answer, so they run side by side. If one fails, the
      // whole page fails and no half-filled form is drawn.
      const [options, { definition, revision }] = await Promise.all([
        api<BenefitOptions>('/benefits/options'),
        api<HeldDefinition>(path`/benefits/definitions/${id}`),
      ]);
      return workSpace(
        [
          headFromDesk({
            title: asked ? 'Edit benefit' : 'Configure benefit',
            line: 'This configures an entitlement and a real fulfillment owner. It does not sell anything or create a supporter subscription.',
          }),
          formFrame({
            attributes: html`${formHooks('config')} data-definition="${id}"`,
            body: [html`<input type="hidden" name="revision" value="${revision}">`, fields(options, definition ?? {})],
            bar: actionBar([saveStatus, submitButton('Save benefit definition')]),
          }),
        ],
        { width: 'form' },
      );
    },

    form: benefitSending({
      // The date check comes before the request, so a refused form sends nothing. The revision
      // from the hidden input is part of definition and goes along in the body with requestId.
      send(form, data, requestId) {
        const definition = definitionOf(data);
        // Date inputs give year-month-day text padded with zeros, so comparing strings compares
        // days: 09 sorts before 10 in the same month and is refused, while equal days pass. An
        // empty expiry skips the check, and an empty first date can't trigger it, because no text
        // sorts before an empty one.
        if (definition.expires && definition.expires < definition.benefit.usableFrom)
          throw new Error('The benefit cannot expire before its first usable date.');
        return api(path`/benefits/definitions/${idOf(form)}`, 'PUT', { ...definition, requestId });
      },
      saved(_, form) {
        toast('Benefit definition saved.');
        goOn(form, redemptionsHref(), go);
      },
      // The address must be settled before rendering, because page makes a fresh random id when it
      // is asked for none. An address ending in /config with id ab becomes /config/ab, while one
      // that already ends in an id is left as it is.
      async onConflict(form) {
        // A new benefit with a conflict was saved by an earlier try, so it now has an address of its own.
        if (location.hash.endsWith('/config')) readdress(location.hash + path`/${idOf(form)}`);
        keepPage(form);
        // Only an exact false counts as failure, so a render that resolves to undefined passes.
        // The error rejects this handler instead of letting it end as if the newest version were
        // on screen.
        if ((await render({ again: 'saved' })) === false) throw new Error('The newest version did not load.');
      },
    }),
  };
};

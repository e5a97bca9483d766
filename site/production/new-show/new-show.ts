/** The request for a new show: a private draft with a name and a preferred date. */

import { apiError, path } from '../../kit/answers.ts';
import { checked, hiddenField, input, selectField } from '../../kit/forms/form-controls.ts';
import { goOn } from '../../kit/forms/form-sender.ts';
import { textsOf } from '../../kit/forms/form-values.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { actionBar, deskHead, fieldset, fold, foldList, formFrame, formGrid, submitButton } from '../../kit/parts.ts';
import type { StartedProduction } from '../../records/calendar-records.ts';
import type { ShowDraftRequest, WorkspaceView } from '../../records/work-page-records.ts';
import { mountRequestOptions, readRequestOptions, requestVenueMarkup } from '../shared/request-fields.ts';
import { takeCounts } from '../workspace/work-counts.ts';
import type { DrawPage } from '../workspace/work-page.ts';

const presets = {
  '': 'Choose…',
  normal: 'Normal show',
  three: 'Three-band bill',
  night: 'Night fest',
  day: 'Day fest',
};

/**
 * A non-empty template adds the past show's id as a hidden field, with both reuse boxes ticked.
 * Without one, none of these three fields exist, and draftRequest then leaves templateShow out and
 * sends both reuse values as false.
 */
export const newShowMarkup = (venues: WorkspaceView['venues'], { preferredDate = '', template = '' } = {}): Markup =>
  formFrame({
    body: [
      html`<h2>Create a draft</h2>`,
      template && [
        hiddenField('templateShow', template),
        fieldset('Reuse from the past show', [
          checked('reuseVenue', 'Put its venue on the new request', true),
          checked('reuseCrew', 'Reuse crew role slots', true),
        ]),
      ],
      formGrid(
        [
          input(
            'title',
            'Show name',
            '',
            'text',
            html`required maxlength="140" autocomplete="off" title="Enter a name for the show."`,
          ),
          selectField('preset', 'Show preset', Object.entries(presets), 'normal'),
          input(
            'preferredDates',
            'Show date',
            preferredDate,
            'date',
            html`required title="Choose a date for the show."`,
          ),
        ],
        { columns: 3 },
      ),
      foldList([
        fold(
          'Draft options',
          formGrid([requestVenueMarkup(venues), input('startDate', 'Start the workflow on', '', 'date')]),
        ),
      ]),
      html`<div data-duplicate-show hidden>${checked('confirmDuplicate', 'Create another show request')}</div>`,
    ],
    bar: actionBar(submitButton('Create show draft')),
    boxed: true,
    className: 'form-width',
    attributes: html`data-work-form="new-draft"`,
  });

/**
 * An unticked checkbox is absent from FormData, so data.has() turns each box into true or false.
 * The duplicate check is always requested; only confirmDuplicate changes between a first try and a
 * confirmed one.
 */
const draftRequest = (data: FormData): ShowDraftRequest => ({
  ...textsOf(data, 'title', 'preset', 'startDate'),
  ...readRequestOptions(data),
  ...(data.has('templateShow') && textsOf(data, 'templateShow')),
  reuseVenue: data.has('reuseVenue'),
  reuseCrew: data.has('reuseCrew'),
  requestMode: 'phase-one',
  checkDuplicate: true,
  confirmDuplicate: data.has('confirmDuplicate'),
});

const duplicateBox = (within: Element) => within.querySelector('[data-duplicate-show]') as HTMLElement;

/**
 * The refusal is recognised by its opening words alone, so this text has to stay the same as the
 * start of the server's message.
 */
const isDuplicate = (refusal: string): boolean => refusal.startsWith('A show with this name');

/**
 * The day is used only in the form 2031-04-09. Something like 2031-4-9 leaves the date field
 * empty.
 */
export const newShowPage =
  ({ day = '', template = '' }): DrawPage<WorkspaceView> =>
  (view, context) => {
    const { api, go } = context;
    // This runs before the access check, so it also receives a view that is then refused with 403.
    takeCounts(view, context);
    if (!view.canStart) throw apiError('Show creation access required.', 403);
    return {
      body: [
        deskHead({ title: 'Request a show', line: 'Create a private draft, then fill out Phase 1.' }),
        newShowMarkup(view.venues, {
          preferredDate: /^\d{4}-\d\d-\d\d$/.test(day) ? day : '',
          template,
        }),
      ],
      forms: {
        'new-draft': {
          send: (_, data, requestId) => api('/workspace/drafts', 'POST', { ...draftRequest(data), requestId }),
          saved: ({ eventId }: StartedProduction, form) => goOn(form, path`#/work/show/${eventId}/sheet`, go),
          elsewhere: 'Show draft created.',
          onConflict: 'kept',
          listedIn: ['the drafts under Shows', '#/work/shows?kind=draft'],
          // Other refusals leave the form as it is. For a duplicate name, the hidden box appears
          // and is scrolled into view, so that the member can tick it and send the form again.
          failed(message, form) {
            if (!isDuplicate(message)) return;
            const box = duplicateBox(form);
            box.hidden = false;
            box.scrollIntoView({ block: 'center' });
          },
        },
      },
      mount(section, signal) {
        const box = duplicateBox(section);
        // The tick box is in the markup even while its wrapper is hidden, so it can be looked up
        // once here.
        const tick = box.querySelector('input') as HTMLInputElement;
        // An earlier refusal stays in the form after a redraw.
        box.hidden = !isDuplicate(section.querySelector('.form-error')?.textContent ?? '');
        /** After a change, the request is checked for duplicates again. */
        const withdraw = ({ target }: Event): void => {
          // Ticking the box also sends an input event up to the section. Without this exception,
          // the tick would be removed and the box hidden at once.
          if (target === tick) return;
          box.hidden = true;
          // Hiding the box does not take its field out of the form data. A tick left behind would
          // confirm a duplicate for a name that was never checked.
          tick.checked = false;
        };
        // Listening on the section covers every field inside it, and the signal removes the
        // listener when it aborts.
        section.addEventListener('input', withdraw, { signal });
        mountRequestOptions(section, signal);
      },
    };
  };

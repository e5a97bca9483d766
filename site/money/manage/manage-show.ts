/** The details of a show that is not public yet; cancelling a show; deleting it. */
import * as kit from '../../cities/shared/staff-ops-kit.ts';
import type { StaffTool } from '../../cities/shared/staff-tool.ts';
import { path } from '../../kit/answers.ts';
import type { Value } from '../../kit/markup.ts';
import { actions, hint, hinted, linkButton, note, panel, toned } from '../../kit/parts.ts';
import type { ShowManagement } from '../../records/show-cycle-records.ts';
import { cancelForm } from './cancelling.ts';

/**
 * Every field starts from the stored value. The lineup is an array in the record but one text
 * here, joined with line breaks, so two bands fill two lines. An unconfirmed venue is the empty
 * value at the head of the list.
 */
const detailFields = ({ event, venues, venueId, lineup }: ShowManagement): Value => [
  kit.input('title', 'Show title', event.title, 'text', true),
  kit.input('date', 'Show date', event.date, 'date', true),
  kit.input('time', 'Show time', event.time, 'time'),
  kit.select('venueId', 'Venue', [['', 'Unconfirmed'], ...venues.map(({ id, name }) => [id, name] as const)], venueId),
  hinted(kit.input('age', 'Age policy', event.age), 'All ages, 18+ or 21+'),
  kit.area('lineup', 'Confirmed lineup · one roster band per line', lineup.join('\n'), 4000),
  kit.area('description', 'Show description', event.description, 8000),
  hinted(
    kit.input('ticketUrl', 'Ticket link', event.ticketUrl, 'url'),
    'Saving a new ticket link makes the show public.',
  ),
];

/**
 * Builds the whole page from the view on each drawing and keeps no state of its own. Editing and
 * deleting go through the local form helper, while cancelling uses cancelForm, which has its own
 * confirmation step.
 */
export const manageShow: StaffTool<ShowManagement> = {
  draw(view, place) {
    const { show } = place;
    const { event, revision, listingFingerprint, listing, workspaceId, cancelled } = view;
    // Both forms post to the same address and are told apart by the action value alone. The
    // revision and listing fingerprint go with each, so a request names the state of the show that
    // the page was drawn from. Only deletion gets the danger style.
    const form = (action: 'edit' | 'delete', fields: Value, label: string) =>
      kit.form(
        kit.showPath(show, 'manage'),
        fields,
        label,
        { revision, listingFingerprint, action },
        action === 'edit' ? {} : { kind: 'danger' },
      );
    // The title field starts empty, so the person has to type the title out. Nothing on this page
    // compares it with the real one; the text is sent along with the reason.
    const deletion = [
      kit.input('confirmTitle', 'Type the exact show title to confirm', '', 'text', true),
      kit.area('reason', 'Reason for deleting', '', 1000),
    ];
    // Two panels change with the show's state. A show with a public listing gets a link to the
    // listing's editor in place of the details form, and a cancelled show gets a notice in place
    // of the cancel form. Deletion is offered in either state. The link at the top needs a
    // workspace id and otherwise leads to the calendar.
    return [
      kit.showTop(
        'Manage show',
        event.title,
        workspaceId
          ? linkButton(path`#/work/show/${workspaceId}/sheet`, 'Show sheet')
          : linkButton('#/work', 'Calendar'),
      ),
      panel(
        'Show details',
        listing
          ? actions(linkButton(path`#/event-edit/${listing}`, 'Edit public listing'))
          : form('edit', detailFields(view), 'Save show details'),
      ),
      panel(
        'Show status',
        cancelled
          ? note('warning', 'This show is cancelled. Its workspace and history are still available.')
          : kit.sub('Cancel show', [
              hint(
                'Keeps the show and its history, marks the K.X listing as cancelled, and notifies assigned crew. Update the ticket provider separately.',
              ),
              cancelForm(show, view),
            ]),
      ),
      panel(
        'Delete show',
        kit.sub(toned('stopped', 'Permanently delete this show'), [
          hint(
            'Removes the K.X listing and production workspace, including its tasks and uploaded production files. Verified member attendance and earned stickers are retained. The ticket provider is managed separately.',
          ),
          form('delete', deletion, 'Permanently delete show'),
        ]),
      ),
    ];
  },
};

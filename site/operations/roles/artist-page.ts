/** The work for one act: its shows, its offers, and production's requests. */

import { path } from '../../kit/answers.ts';
import { area, type PickerItem, required, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup, spaced, type Value } from '../../kit/markup.ts';
import { httpsAddress, outsideLink } from '../../kit/outside-link.ts';
import { judgedStamp } from '../../kit/parts/meanings.ts';
import { sectionSwitch } from '../../kit/parts/section-switch.ts';
import {
  actions,
  asTyped,
  badge,
  cluster,
  deskHead,
  emptyLine,
  fold,
  hint,
  linkButton,
  note,
  panel,
  stamp,
} from '../../kit/parts.ts';
import { pathOf, queryOf } from '../../kit/return-links.ts';
import type { ReviewPanel } from '../../kit/sync/review-page.ts';
import { eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { deviceLabel } from '../../kit/time/labels.ts';
import type { ArtistList, ArtistResponsePreview, ArtistWorkView, SentOffer } from '../../records/role-records.ts';
import { smallLink, timeOfDay } from '../shared/desk-words.ts';
import { roleForm, rolePager, searchForm } from './role-markup.ts';

/** A record, with its possible actions beside it. */
const entry = (title: string, state: Value, words: Value, beside?: Value, attributes?: Markup): Markup =>
  html`<article class="role-entry" ${attributes}>
    <div class="stack tight">${cluster([html`<h3>${title}</h3>`, state])}${words}</div>
    <div class="stack tight">${beside}</div>
  </article>`;

const line = (words: Value): Markup => html`<p>${words}</p>`;

/**
 * One entry for each confirmed show. The arrival time is printed before its source when there is
 * one, so without a time the source stands alone. A set's end is optional too, and a dayOffset
 * other than 0 adds "next day" to the line. The show page link needs a publicId.
 */
const itinerary = (view: ArtistWorkView): Markup[] =>
  view.itinerary.map(({ title, date, venue, timeZone, status = '', arrival, arrivalSource, sets, contact, publicId }) =>
    entry(
      title,
      badge(status),
      hint(`${deviceLabel(date)} / ${venue || 'Venue not set'} / ${eventLocalTimeLabel(timeZone)}`),
      [
        line(`Arrival: ${arrival ? `${timeOfDay(arrival)} / ` : ''}${arrivalSource}`),
        sets.map(({ time, end, dayOffset }) =>
          line(['Set: ', timeOfDay(time), end && ` – ${timeOfDay(end)}`, Boolean(dayOffset) && ' / next day']),
        ),
        line(`Production contact: ${contact}`),
        publicId && actions(smallLink(path`#/event/${publicId}`, 'Current show page')),
      ],
    ),
  );

/**
 * Shows the packet that production shared for each show. A stale packet is still drawn in full,
 * and its stamp tells the act to look at it again. A resource becomes a link when httpsAddress
 * accepts its url; otherwise its label and url are printed as plain text, so nothing is lost and
 * nothing odd can be clicked.
 */
const visits = (view: ArtistWorkView): Markup[] =>
  view.visits.map(({ show, stale, warning, reportTo, loadInNote, travelNotes, resources }) =>
    entry(
      show.title,
      stale ? stamp('stale', 'Show changed / review packet') : stamp('current', 'Shared by production'),
      [warning && note('error', warning), line(`Report to: ${reportTo || 'Not shared'}`)],
      [
        asTyped(loadInNote),
        asTyped(travelNotes),
        actions(
          resources.map(({ label, url }) =>
            httpsAddress(url) ? outsideLink(url, label, 'pill small') : hint(`${label}: ${url}`),
          ),
        ),
      ],
    ),
  );

/**
 * Has the form "artist/<id>", with the id encoded by path. roleForm writes it on the form, and the
 * workspace screen later appends it to its API route, so a form goes to the act it was drawn for.
 */
const targetOf = ({ artist }: ArtistWorkView): string => path`artist/${artist.id}`;

/**
 * Gives either the form for answering an offer or a hint that says why there is none. Sending the
 * form asks for a preview first; the answer itself is given on the panel that responseReview
 * describes.
 */
const responseForm = (
  view: ArtistWorkView,
  { id, event, canRespond, canQuestion, personallyAddressed }: SentOffer,
): Markup => {
  // A cancelled or removed show can no longer be accepted, but declining and asking remain
  // possible where the rights allow them.
  const isOn = event.status !== 'cancelled' && !event.removed;
  // False entries are filtered out before the select is drawn. With canRespond and canQuestion on
  // a cancelled show, the choices are "Choose…", decline and question. The empty first choice,
  // together with the required attribute, makes the browser hold the form back until a real answer
  // is picked. A member who may only ask gets the question as the single choice.
  const answers: (PickerItem | false)[] = [
    canRespond && ['', 'Choose…'],
    canRespond && isOn && ['accept', 'Accept these exact terms'],
    canRespond && ['decline', 'Decline this offer'],
    canQuestion && ['question', 'Ask a question'],
  ];
  // Both flags must be off to land here; canQuestion alone still gives a form. The hint for a
  // personally addressed offer comes first, because that offer is answered elsewhere, whatever
  // rights.respond says.
  if (!canRespond && !canQuestion) {
    if (personallyAddressed)
      return hint('This is personally addressed to u; your existing personal offer workflow remains in My work.');
    // An answered offer is read-only, even for members who may answer offers.
    return hint(view.rights.respond ? 'Read only.' : 'Read only. A current response grant is required.');
  }
  // partnerId serves two purposes: it is sent as a hidden field, and roleForm takes it as the
  // first value of about to build the form's key. Offer 12 gets "offer-preview|12", which tells
  // its form from those of the other offers.
  return roleForm('offer-preview', {
    target: targetOf(view),
    about: { partnerId: id },
    button: 'Review exact response',
    fields: [
      select(
        'action',
        `Respond for ${view.artist.name}`,
        answers.filter((answer) => answer !== false),
        '',
        required,
      ),
      area('note', 'Acceptance note / decline reason / question', '', html`maxlength="2000" rows="3"`),
    ],
  });
};

/**
 * The show's date, the deadline and the times in the history are labelled in the event's time
 * zone, so all the times of one offer can be compared. Questions stand beside the brief, while the
 * history is folded away under the form. A history entry whose actor is gone still appears, under
 * a general description in place of the name.
 */
const offers = (view: ArtistWorkView): Markup[] =>
  view.offers.map((offer) => {
    const { id, title, status, event, brief, expires, questions, history, personallyAddressed } = offer;
    return entry(
      title,
      badge(status),
      [
        hint(`${event.title} / ${deviceLabel(event.date, event.timeZone)}`),
        asTyped(brief),
        line(`Respond by: ${deviceLabel(expires, event.timeZone)}`),
        questions.map(
          ({ by, message }) => html`<p class="as-typed role-question"><strong>${by}:</strong> ${message}</p>`,
        ),
      ],
      [
        responseForm(view, offer),
        personallyAddressed && actions(smallLink('#/work/home', 'My personal offers')),
        fold(
          'Response history',
          history.length
            ? history.map(({ actor, action, at }) =>
                hint(
                  `${actor?.name ?? 'Former authorized representative'} / ${spaced(action)} / ${deviceLabel(at, event.timeZone)}`,
                ),
              )
            : hint('No response yet.'),
        ),
      ],
      html`data-role-offer="${id}" data-id="${id}"`,
    );
  });

/**
 * Describes the panel between choosing an answer and sending it. Its content comes from the
 * preview that the server returned, not from the form, so the member approves the terms as the
 * server holds them. The field note is renamed to words because note is also the imported function
 * that draws the warning. Without the tick the message under unticked applies.
 */
export const responseReview = ({
  action,
  artist,
  event,
  offer,
  note: words,
  warning,
}: ArtistResponsePreview): ReviewPanel => ({
  title: `Exact ${action} response for ${artist.name}`,
  body: [
    hint(`${event.title} / ${deviceLabel(event.date, event.timeZone)}`),
    asTyped(offer.brief),
    asTyped(words),
    note('warning', warning),
  ],
  tick: 'I approve this exact response for this artist.',
  unticked: { name: 'exactConfirm', message: 'Confirm the exact response after reviewing it.' },
  confirm: 'Confirm this artist response',
});

/**
 * An accepted request shows the band's response as text; any other status gives a form filled with
 * the response so far, so that it can be changed and sent again. The revision travels as a hidden
 * field beside the id and tells the server which state of the request was answered. The id must
 * stay first in about: roleForm builds the key from the first value, and two requests may well
 * share a revision number.
 */
const requests = (view: ArtistWorkView): Markup[] =>
  view.requests.map(({ id, revision, title, status, instructions, due, response, reply }) =>
    entry(
      title,
      judgedStamp(status),
      [asTyped(instructions), asTyped(reply && `Production’s reply: ${reply}`), line(`Due: ${deviceLabel(due)}`)],
      status === 'accepted'
        ? asTyped(response)
        : roleForm('advance', {
            target: targetOf(view),
            about: { id, revision },
            button: 'Submit advance response',
            fields: area('response', 'Your band’s response', response, html`required maxlength="1500" rows="3"`),
          }),
      html`data-id="${id}"`,
    ),
  );

/**
 * The four row builders share one signature, so artistPage can treat the lists alike. The key of a
 * section is also its value in the address, its key in view.paging and the start of its page
 * parameter. The order here is the order of the tabs.
 */
const sections: Record<ArtistList, { tab: string; title: string; rows: typeof offers; empty: string }> = {
  itinerary: {
    tab: 'Itinerary',
    title: 'Itinerary',
    rows: itinerary,
    empty: 'No confirmed K.X shows for this act. External/self-reported tour dates are not confirmed K.X shows.',
  },
  offers: {
    tab: 'Sent offers',
    title: 'Sent artist offers',
    rows: offers,
    empty: 'No sent offers visible in your current scope. Internal candidate lineup notes are not sent artist offers.',
  },
  requests: {
    tab: 'Advance requests',
    title: 'Advance requests',
    rows: requests,
    empty: 'No current advance requests.',
  },
  visits: {
    tab: 'Visit instructions',
    title: 'Approved visit instructions',
    rows: visits,
    empty:
      'No travel/contact packet has been explicitly shared. Use the advance to ask production; no private venue notes are copied automatically.',
  },
};

/**
 * Tells the member what they may do for this act, and by which grants. The rights here only choose
 * the wording; the offer and advance forms are drawn from other fields.
 */
const delegation = ({ rights, grants }: ArtistWorkView): Markup => {
  // Turns one right into a stamp. The advance is open to members as well as to holders of the
  // advance right, so either flag gives the approved wording. Among the grants below,
  // "organization.booking.read" is shortened to "Booking / read", and an action without that
  // prefix is printed whole.
  const held = (holds: boolean, yes: string, no: string) => (holds ? stamp('approved', yes) : stamp('quiet', no));
  return panel('Your delegation', [
    cluster([
      held(rights.read, 'Booking reads approved', 'No shared booking-read grant'),
      held(rights.member || rights.advance, 'Band advance available', 'No advance authority'),
      held(rights.respond, 'Exact offer response approved', 'No accept / decline permission'),
    ]),
    grants.map(({ action, expires }) =>
      line(
        `${action.replace('organization.booking.', 'Booking / ')} / ${expires ? `ends ${deviceLabel(expires)}` : 'no scheduled expiry'}`,
      ),
    ),
    hint('Page editing, personal profiles, payments and other acts remain separate.'),
  ]);
};

/**
 * Draws all four lists and hides the ones not chosen, so the page holds every pane whichever tab
 * is open.
 */
export const artistPage = (view: ArtistWorkView, hash: string): Value => {
  const { id, name, relationship } = view.artist;
  // An address without a panel opens the itinerary.
  const chosen = queryOf(hash).get('panel') ?? 'itinerary';
  const keys = Object.keys(sections) as ArtistList[];
  // Keeps the rest of the query and replaces the panel, which works because panel is spread last.
  // From "q=fox&panel=offers", the requests tab leads to "q=fox&panel=requests", so the search
  // survives a change of tab.
  const hrefOf = (panel: string) =>
    `${pathOf(hash)}?${new URLSearchParams({ ...Object.fromEntries(queryOf(hash)), panel })}`;
  // Builds a pane from its table entry. The pager goes with the chosen pane alone, since it stands
  // outside the panel and would not be hidden with it. Its parameter comes from the key, as in
  // "offersPage", so each list keeps its own page number; the workspace screen resets these same
  // names when a search is sent.
  const pane = (key: ArtistList): Value => {
    const { title, rows, empty } = sections[key];
    const entries = rows(view);
    return [
      panel(title, entries.length ? html`<div>${entries}</div>` : emptyLine(empty), {
        attributes: html`data-artist-pane="${key}" ${key !== chosen && html`hidden`}`,
      }),
      key === chosen && rolePager(hash, view.paging[key], `${key}Page`),
    ];
  };
  // The number on a tab is the total from the paging data, not the count of rows drawn, which may
  // be just one page of the list.
  return [
    deskHead({
      back: { href: '#/work/roles?section=artists', label: 'Back to my artists' },
      eyebrow: `Artist work / ${spaced(relationship)}`,
      title: name,
      line: 'Read the plan. Handle the advance. Accept terms only with explicit authority.',
      ways: [
        linkButton(path`#/work/marketing/artist/${id}`, 'Approved promo kits'),
        linkButton(path`#/work/booking/artist/${id}`, 'Bookings & advance'),
        linkButton(path`#/band/${id}`, 'Band page'),
      ],
    }),
    delegation(view),
    sectionSwitch(
      keys.map((key) => ({
        href: hrefOf(key),
        label: `${sections[key].tab} / ${view.paging[key].total}`,
        current: key === chosen,
      })),
      { tabs: 'Artist work sections', selector: 'Artist work section', attributes: html`data-role-panel` },
    ),
    searchForm('filter-artist', 'Find this artist’s show or request', view.q, 'Search this artist work'),
    keys.map(pane),
  ];
};

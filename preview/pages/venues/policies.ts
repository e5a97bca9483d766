/** The rules at a venue for one show: the venue's defaults, and exceptions for that date. */
import { Hono } from 'hono';
import type { SavedPolicies, ShowPolicyView } from '../../../site/records/venue-records.ts';
import { body, type Env, member, refuse, text } from '../../server/http.ts';
import { canEditShow } from '../../server/rights.ts';
import { withoutEmpty } from '../../server/without-empty.ts';
import { recordEdit } from '../../shows/show-edits.ts';
import { editableShow, memberShow } from '../../shows/show-page.ts';
import { audit } from '../../staff/audit.ts';
import { arrivalOf } from './arrival-requests.ts';
import { checkPolicies, policiesOf, revisionOf } from './show-facts.ts';
import { guideFrom } from './venues.ts';

export const routes = new Hono<Env>()
  .get('/venue-guides/show/:id', (call) => {
    // The view holds two layers side by side: facts is what applies once venue and show are
    // combined, overrides is just what this show sets itself.
    const { town } = call.var;
    const account = member(call);
    const show = memberShow(town, account, call.req.param('id'));
    const venue = town.venues.get(show.venueId ?? '');
    const arrival = arrivalOf(town, account, show);
    const view: ShowPolicyView = {
      id: show.id,
      revision: revisionOf(town, show),
      facts: policiesOf(town, show),
      overrides: show.policies ?? {},
      age: show.age ?? '',
      // A teaser hides its facts, so a form made from it would wipe them.
      canEdit: canEditShow(town, account, show.id) && !show.teaser,
      ...(arrival && { arrival }),
    };
    // A show whose venue is not on record is answered without this part, so readers of the view
    // must cope with its absence.
    if (venue) {
      const { id, name, address, addressPrivate, location, generalArea, locationInstructions } = venue;
      view.venue = {
        id,
        name,
        addressPrivate,
        location,
        ...withoutEmpty({ address, generalArea, locationInstructions }),
      };
    }
    return call.json(view);
  })
  .put('/venue-guides/show/:id', async (call) => {
    const sent = await body(call);
    const { town } = call.var;
    const actor = member(call);
    const show = editableShow(call);
    // This has to come before any write. The revision also covers the venue's own guide, so a
    // change there makes an open form stale as well.
    checkPolicies(town, show, sent.revision);
    // The show's exceptions lie over the venue's guide, so guideFrom gets the fact now in force
    // for a key as the known one.
    const known = { ...town.venues.get(show.venueId ?? '')?.guide, ...show.policies };
    // Age has its own field on the show. Taking it out here keeps it from being stored a second
    // time as an override.
    const { age: _, ...policies } = guideFrom(town, sent.overrides, known);
    const age = sent.age === show.age ? (show.age ?? '') : text(sent.age, 100);
    const reason = text(sent.reason, 1000) || refuse(400, 'Add a change note.');
    // The set from guideFrom replaces the old one whole; nothing is merged back here. A changed
    // age, say from '18+' to '21+', goes through recordEdit under the actor's id, while an
    // unchanged age just sets the record.
    if (age === (show.age ?? '')) town.shows.set(show.id, { ...show, policies });
    else recordEdit(town, show, { ...show, age, policies }, actor.id);
    const object = { id: show.id, name: show.title, href: `#/event/${show.id}` };
    audit(town, {
      actor,
      action: 'content.show_policies',
      did: `changed the policies of ${show.title}`,
      object,
      reason,
    });
    return call.json({ age } satisfies SavedPolicies);
  });

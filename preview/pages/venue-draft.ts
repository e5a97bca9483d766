/** The fields of a venue page in its shared draft. */
import { refuse } from '../server/http.ts';
import { type DraftedPage, textIn } from './drafted-page.ts';

export const venueDraft: DraftedPage = {
  values(town, id) {
    const { name, bio } = town.venues.get(id) ?? {};
    return { name, bio };
  },
  publish(town, id, values) {
    const name = textIn(values.name, 'Venue name', 150) || refuse(400, 'Give the venue a name.');
    Object.assign(town.venues.get(id) ?? {}, { name, bio: textIn(values.bio, 'About the venue', 1200) });
  },
};

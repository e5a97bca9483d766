/** Sends the decision form of one record. */
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { unfold } from '../../kit/page/folds.ts';
import type { ScreenHelpers } from '../../kit/room.ts';

/** By the form's marker: where it goes, the name that the marker's value is sent under, and what is said afterwards. */
const reviews = {
  accountReview: ['/admin/account-review', 'userId', 'Account decision saved.'],
  profileReview: ['/admin/profile-review', 'userId', 'Profile review saved.'],
  bandReview: ['/admin/band-review', 'artistId', 'Band access updated.'],
  sharedReview: ['/admin/shared-page-review', 'id', 'Page and access review saved.'],
  venueRevoke: ['/admin/venue-access-revoke', 'venueId', 'Venue access revoked.'],
} as const;

export const reviewForm = (shell: ScreenHelpers) =>
  sending({
    async send({ dataset }: HTMLFormElement, data: FormData, requestId: string): Promise<string> {
      const marker = Object.keys(reviews).find((name) => name in dataset) as keyof typeof reviews;
      const [route, name, message] = reviews[marker];
      const { userId, type, fingerprint, created } = dataset;
      const record = { userId, type, fingerprint, created, [name]: dataset[marker] };
      await shell.api(route, 'POST', { ...record, ...Object.fromEntries(data), requestId });
      return message;
    },
    beside: ({ dataset }: HTMLFormElement) => [dataset.fingerprint, dataset.created],
    saved: (message: string) => drawAfterWrite(shell, { message, session: true }),
    onConflict: 'drawn',
    // A record that has changed is drawn closed.
    failed: (_: string, form: HTMLFormElement) => unfold(form),
  });

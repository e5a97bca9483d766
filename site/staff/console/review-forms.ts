/** Sends the decision form of one record. */
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import { sending } from '../../kit/forms/form-sender.ts';
import { unfold } from '../../kit/page/folds.ts';
import type { ScreenHelpers } from '../../kit/room.ts';

/** For each form marker: the server path, the field for the marker's value, and the message afterwards. */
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
    // If the record has changed, it is drawn closed, so open it again.
    failed: (_: string, form: HTMLFormElement) => unfold(form),
  });

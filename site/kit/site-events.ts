/**
 * The site's own events: parts of a page use them to inform each other without an import. Each comment says who sends
 * the event, and when. This file only contains types, so that listeners know what `detail` is.
 */
import type { IdentityContext } from '../records/identity-records.ts';
import type { FormValues } from './forms/form-values.ts';
import type { WriteRefused } from './sync/writes.ts';

declare global {
  interface GlobalEventHandlersEventMap {
    /* ---- Sent from a field, a form or a part of the page ---- */

    /** `redraw`, after it has redrawn this part of the page. */
    'kx-redrawn': Event;
    /** Code that has added fields to an open page. The kit then sets them up. */
    'kx-fields-drawn': Event;
    /** Code that has changed a `select`. Its search field then shows the new choice. */
    'crew-options': Event;
    /** A picker, when somebody leaves it after typing a name that is not in its list. `detail` is that name. */
    'kx-unlisted': CustomEvent<string>;
    /** `goToField`, before it focuses a field. A form with tabs then opens the right one. */
    'kx-field-wanted': Event;
    /** The kit, after it has put unsaved typing back into this field. Undo in the profile editor sends it too. */
    'kx-typing-restored': Event;
    /** `livePage`, when the member has lost access or a right. Typing that is stored for the page is then deleted. */
    'kx-typing-dropped': Event;
    /** `livePage`, when the newest record has no field for some typing. `detail` has the keys of the missing forms. */
    'kx-typing-unplaced': CustomEvent<string[]>;
    /** `formSaved`, after a form was saved. `detail` has the saved values; without it, they are those in the form. */
    'kx-form-saved': CustomEvent<FormValues | null>;
    /** `tellOfRefusal`, when a write was refused because of a conflict or a lost right. */
    'kx-write-refused': WriteRefused;
    /** `livePage` and the staff's cases, before they draw a newer record. An open review then closes. */
    'kx-record-renewed': Event;
    /** The shared draft (`site/pages/collaboration/`), after any change to it. */
    'kx:draft-changed': Event;
    /** The shared draft, after it has changed a hidden field that contains JSON. */
    'kx:kit-sync': Event;
    /** The shared draft, after it has changed a formatted text. The editor shows `value`, or else the stored text. */
    'kx:set-formatted-value': CustomEvent<{ value?: string } | null>;

    /* ---- Sent from `document` ---- */

    /** The member page, before it opens another address. `preventDefault` keeps the reader on the page. */
    'kx-before-hash-route': Event;
    /** `api`, when the server answers 401. Pages that several people edit also send it, to open the sign-in form. */
    'kx-sign-in-needed': Event;
    /** The sign-in form and the session check, when the same member has signed in again, here or in another tab. */
    'kx-signed-in': Event;
    /** The account menu and the settings, after a new identity, scene or show was saved. `detail` is the answer. */
    'kx-identity-changed': CustomEvent<IdentityContext>;
    /** A dialog of a room's own, after its content was drawn. The rooms then set up their parts in it. */
    'kx-dialog-drawn': CustomEvent<HTMLDialogElement>;
    /** The same dialog, after it was closed. */
    'kx-dialog-closed': CustomEvent<HTMLDialogElement>;
    /** `reviewPage`, when it opens a review. Any other review then closes. */
    'kx-review-opened': Event;
    /** The presence poll, when the number of requests that wait for the staff has changed. */
    'kx-staff-queues-changed': Event;
    /** The participation page, after the member has marked an update as seen. `detail` is the number of unread ones. */
    'participation-viewed': CustomEvent<number>;
    /** The desktop edition, after offline edits were sent, refused or discarded. `detail` has the shows' ids. */
    'kx-offline-synced': CustomEvent<string[]>;
    /** `device-plans.ts`, when the shows that are saved on this device have changed. */
    'kx:device-plans': Event;
    /** A music or video player, before it starts. All others then stop. */
    'kx:music-intent': Event;
  }
}

/** The place of the borough in the page editor. Its fields load when the member scrolls near it. */
import { html } from '../../kit/markup.ts';

export const loadingBoroughs = html`<p class="muted" role="status">Loading borough map…</p>`;

export const boroughPanel = html`<section class="panel" data-profile-editor-panel="identity" data-profile-borough>
  <h2>Borough</h2>
  <p class="muted">Sharing your borough is optional. You can keep it hidden from your profile.</p>
  <div class="geo-preference" data-borough-fields>${loadingBoroughs}</div>
</section>`;

/** The fields of the panel belong to this form, so that they are not sent or stored with the profile. */
export const boroughEditorForm = html`<form id="profile-borough-form" data-borough-form="editor" hidden></form>`;

/** Who does what, and who reports to whom: one text, edited in place. */
import { area } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { formFrame, panel, submitButton } from '../../kit/parts.ts';
import type { OrganizationStructure } from '../../records/reference-records.ts';
import { referenceLink } from '../shared/reference-markup.ts';
import type { StaffTool } from '../shared/staff-tool.ts';
import { referenceHead } from './reference-frame.ts';

/**
 * The hidden `revision` travels back with the text, so a save names the revision that the page was
 * drawn from. Browsers apply `maxlength` to what a person types, so a longer stored text would
 * still be drawn in full.
 */
export const organizationPage = ({ revision, body, source }: OrganizationStructure): Markup =>
  html`${referenceHead('K.X organizational structure', 'Founder and Operations Lead access.')}${panel(
    'Company and show operations',
    formFrame({
      attributes: html`data-staff-ops-form="/reference/organization"`,
      body: [
        html`<input type="hidden" name="revision" value="${revision}">`,
        area('body', 'Roles and reporting lines', body, html`rows="25" maxlength="20000" required`),
      ],
      actions: [submitButton('Save structure'), referenceLink(source, 'Original structure', 'pill')],
    }),
  )}`;

/**
 * There is no `mount` here: the form is marked by its `data-staff-ops-form` attribute, which also
 * holds the address for saving.
 */
export const organization: StaffTool<OrganizationStructure> = { draw: organizationPage };

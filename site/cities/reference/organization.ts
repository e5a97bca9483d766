/** Who does what, and who reports to whom: one indented text, shown as the tree that it describes and edited in place. */
import { area } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { emptyLine, fold, formFrame, panel, submitButton } from '../../kit/parts.ts';
import type { OrganizationStructure } from '../../records/reference-records.ts';
import { referenceLink } from '../shared/reference-markup.ts';
import type { StaffTool } from '../shared/staff-tool.ts';
import { referenceHead } from './reference-frame.ts';

interface Role {
  words: string;
  reports: Role[];
}

/** A line reports to the nearest one above that is indented less. */
const rolesIn = (text: string): Role[] => {
  const top: Role[] = [];
  const above = [{ indent: -1, reports: top }];
  for (const line of text.split(/\r?\n/).filter((line) => line.trim())) {
    const indent = line.search(/\S/);
    while (above.length > 1 && (above.at(-1)?.indent ?? 0) >= indent) above.pop();
    const role = { words: line.trim().replace(/^[-*•]\s+/, ''), reports: [] };
    above.at(-1)?.reports.push(role);
    above.push({ indent, reports: role.reports });
  }
  return top;
};

const roleList = (roles: readonly Role[]): Markup =>
  html`<ul>${roles.map(({ words, reports }) => {
    const [name, ...tasks] = words.split(': ');
    return html`<li>
      <strong>${name}</strong> ${tasks.length > 0 && html`<span>${tasks.join(': ')}</span>`}
      ${reports.length > 0 && roleList(reports)}
    </li>`;
  })}</ul>`;

/** In lines. */
const shortestText = 8;

export const organizationPage = ({ revision, body, source }: OrganizationStructure): Markup => {
  const roles = rolesIn(body);
  const form = formFrame({
    attributes: html`data-staff-ops-form="/reference/organization"`,
    body: [
      html`<input type="hidden" name="revision" value="${revision}">`,
      area(
        'body',
        'Roles and reporting lines',
        body,
        html`rows="${Math.max(shortestText, body.split('\n').length + 2)}" maxlength="20000" required`,
      ),
    ],
    actions: [submitButton('Save structure'), referenceLink(source, 'Original structure', 'pill')],
  });
  return html`${referenceHead('K.X organizational structure', 'Founder and Operations Lead access.')}${panel(
    'Company and show operations',
    [
      roles.length
        ? html`<div class="role-tree">${roleList(roles)}</div>`
        : emptyLine('Nobody has written it down yet.'),
      fold('Edit', form, { open: !roles.length }),
    ],
  )}`;
};

export const organization: StaffTool<OrganizationStructure> = { draw: organizationPage };

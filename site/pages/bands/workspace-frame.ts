/** The frame of a band's private pages, and of the forms on them. */
import { path } from '../../kit/answers.ts';
import { sentByButton } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { deskHead, formFrame, submitButton, tabs, workSpace } from '../../kit/parts.ts';
import type { WayBack } from '../../kit/return-links.ts';
import type { BandWorkspace } from '../../records/band-records.ts';

const tabLabels = { page: 'Page', team: 'Team', booking: 'Booking', advance: 'Advance', rehearsals: 'Rehearsals' };

export const backToBand = (id: string): WayBack => ({ href: path`#/band/${id}`, label: 'Back to band page' });

export const workspaceFrame = ({ id, name, role }: BandWorkspace, current: string, body: Value): Markup => {
  const offered = Object.entries(tabLabels)
    .filter(([tab]) => tab !== 'rehearsals' || role !== 'administrator')
    .map(([tab, label]) => ({ href: path`#/band-workspace/${id}/${tab}`, label, current: tab === current }));
  return workSpace(
    [
      deskHead({ back: backToBand(id), title: name, line: `Private band workspace · ${role}` }),
      tabs('Band workspace', offered),
      body,
    ],
    { className: 'artist-experience' },
  );
};

export type ArtistFormKind = 'document' | 'share-document' | 'advance-answer' | 'inquiry' | 'inquiry-reply';

interface Subject {
  id: string;
  kind?: string;
  inquiry?: string;
  revision?: number;
}

/** A form carries its own record and revision, so that a save cannot reach another record. */
export const artistForm = (form: ArtistFormKind, subject: Subject, body: Value, submit: string): Markup =>
  formFrame({
    body,
    // A page has many inquiry forms, so none of their buttons is the main one.
    actions: form === 'inquiry' ? submitButton(submit) : html`<button class="pill">${submit}</button>`,
    attributes: html`${sentByButton} data-artist-form="${form}" data-key="${[form, subject.id, subject.kind, subject.inquiry].join()}"${Object.entries(
      subject,
    ).map(([name, value]) => html` data-${name}="${value}"`)}`,
  });

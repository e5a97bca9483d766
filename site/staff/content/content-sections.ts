/** The sections of the Content Desk, and the parts that its lists and records share. */
import { path } from '../../kit/answers.ts';
import type { PickerItem } from '../../kit/forms/choices.ts';
import { area } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { stamp, tabs } from '../../kit/parts.ts';
import type { ContentEntry } from '../../records/content-records.ts';
import { codeTitle } from '../shared/staff-words.ts';

export const sections = {
  shows: { title: 'Shows', create: 'Create show draft' },
  venues: { title: 'Venues', create: 'Create venue' },
  achievements: { title: 'Achievements', create: 'Create achievement' },
  benefits: { title: 'Benefits', create: 'Create reward' },
  galleries: { title: 'Galleries', create: 'Create gallery' },
  editorial: { title: 'Editorial', create: 'Create editorial' },
};

export type Section = keyof typeof sections;

const isSection = (key = ''): key is Section => Object.hasOwn(sections, key);

export const sectionOf = (key?: string): Section => (isSection(key) ? key : 'shows');

export const listHref = (section: Section): string => path`#/admin/content/${section}`;

export const recordHref = (section: Section, id: string): string => path`#/admin/content/${section}/${id}`;

/** If the answer does not list the member's sections, all are shown. */
export const sectionTabs = (open?: Section, answer?: Pick<ContentEntry, 'sections'>): Markup =>
  tabs(
    'Content sections',
    (answer?.sections?.map(({ page }) => page) ?? Object.keys(sections))
      .filter(isSection)
      .map((key) => ({ href: listHref(key), label: sections[key].title, current: key === open })),
  );

/** A row of the list also tells whether there is a draft beside the public version. A record does not. */
export const stateStamps = ({
  state,
  published,
  hasDraft,
}: Pick<ContentEntry, 'state' | 'published'> & { hasDraft?: boolean }): Markup =>
  html`${stamp(state)} ${published && stamp('live', 'currently public')} ${hasDraft && stamp('draft', 'working draft')}`;

export const inWords = (codes: readonly string[]): PickerItem[] => codes.map((code) => [code, codeTitle(code)]);

export const sceneChoices = ({ scenes }: Pick<ContentEntry, 'scenes'>): PickerItem[] =>
  scenes.map(({ id, name }) => [id, name]);

export const changeReason = (): Markup =>
  area('reason', 'Change reason / required', '', html`maxlength="1500" rows="2" required title="Say why."`);

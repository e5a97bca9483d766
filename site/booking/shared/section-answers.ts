/** How a band answers a request of production: section by section where sections were asked for, or in one text. */
import { area } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import type { AdvanceRequest } from '../../records/band-records.ts';
import { sectionName } from './packet-words.ts';

const prefix = 'answer.';

/** `whole` is the field for one text. */
export const answerFields = ({ requestedFields = [], answers }: AdvanceRequest, whole: Markup): Markup | Markup[] =>
  requestedFields.length
    ? requestedFields.map((key) =>
        area(prefix + key, sectionName(key), answers?.[key], html`maxlength="3000" rows="2"`),
      )
    : whole;

/** What such a form answers, as it is sent. */
export const answerIn = (data: FormData): { answers: Record<string, string> } | { response: string } => {
  const sections = [...data].filter(([name]) => name.startsWith(prefix));
  return sections.length
    ? { answers: Object.fromEntries(sections.map(([name, value]) => [name.slice(prefix.length), String(value)])) }
    : { response: String(data.get('response') ?? '') };
};

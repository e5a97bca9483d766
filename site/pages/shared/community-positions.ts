/** What a member does in a band: the usual positions to tick, and a line for all others. */
import { choiceField, input } from '../../kit/forms/form-controls.ts';
import { csv } from '../../kit/forms/typed-lists.ts';
import { html, type Markup } from '../../kit/markup.ts';

export const bandPositions: readonly string[] = [
  'Vocals',
  'Guitar',
  'Bass',
  'Drums',
  'Keys / synth',
  'Backup vocals',
  'DJ / electronics',
  'Strings',
  'Brass / woodwind',
  'Manager',
];

export const positionFields = (positions: readonly string[] = []): Markup => {
  const others = positions.filter((position) => !bandPositions.includes(position));
  return html`${choiceField(
    'positions',
    'Positions in the band / choose all that apply',
    bandPositions.map((position) => ({ value: position, label: position })),
    { selected: positions },
  )}${input('otherPositions', 'Other positions / comma separated', others.join(', '), 'text', html`maxlength="350"`)}`;
};

/** The ticked positions and those typed with commas, each once. */
export const readPositions = (form: FormData): string[] => [
  ...new Set(csv([...form.getAll('positions'), ...form.getAll('otherPositions')].join())),
];

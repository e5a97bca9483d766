/*
 * Types into a form as a person would, draws the page again, and checks which values survive and
 * when a note appears. The tests share one `main` element, which is filled with the same profile
 * form before each of them. They type through `userEvent`, because a value set by script sends no
 * event and would not mark its control as changed.
 */
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html } from '../markup.ts';
import { isBeingEdited } from '../sync/live-page.ts';
import { valuesIn } from './form-values.ts';
import { formSaved, hasTyping, keepTyping, renewFields, watchTyping } from './typing.ts';

const page = document.createElement('main');
const draw = (bio: string, revision = 1, genre = 'punk') =>
  fill(
    page,
    html`<form id="profile" data-revision="${revision}">
      <input type="hidden" name="revision" value="${revision}"><input name="name" value="Ines">
      <textarea name="bio">${bio}</textarea><input type="password" name="secret">
      <label><input type="checkbox" name="types" value="fan">Fan</label><label><input type="checkbox" name="types" value="band">Band</label>
      <label><input type="checkbox" name="confirmPurge">Yes, delete</label>
      <select name="genre"><option>punk</option><option ${genre === 'emo' ? html`selected` : ''}>emo</option></select></form>`,
  );
/**
 * Look a field up again after each redraw, as the typing is moved to a new control.
 */
const field = (selector: string) => page.querySelector(selector) as HTMLInputElement;
/**
 * The typing must be collected before `draw` replaces the form, as it is read from the old
 * controls.
 */
const redraw = (...next: Parameters<typeof draw>) => {
  const typing = keepTyping(page);
  draw(...next);
  typing.restore(page);
};

beforeEach(() => {
  document.body.append(page);
  watchTyping();
  draw('old');
});

test('a redraw keeps what was typed and shows the newest of the rest', async () => {
  await userEvent.fill(field('textarea'), 'new words');
  await userEvent.click(field('[value=band]'));
  await userEvent.selectOptions(field('select'), 'emo');
  await userEvent.fill(field('[name=secret]'), 'hunter2 hunter2');
  await userEvent.click(field('[name=confirmPurge]'));
  field('form').dataset.unsavedQuestion = 'Leave the shared draft?';
  // The revision goes from 1 to 7, so the facts beside the confirming tick differ and the tick is
  // dropped. The recorded bio is still “old”, which the typing began from, so there is no note.
  redraw('old', 7);
  expect(field('textarea').value).toBe('new words');
  expect(field('[value=band]').checked).toBe(true);
  expect(field('[value=fan]').checked).toBe(false);
  expect(field('select').value).toBe('emo');
  expect(field('[name=revision]').value).toBe('7');
  expect(field('[name=secret]').value).toBe('');
  expect(field('[name=confirmPurge]').checked).toBe(false);
  expect(hasTyping(field('form'))).toBe(true);
  expect(page.querySelector('.kx-field-note')).toBeNull();
});

test('a record that changed elsewhere is said, and nothing is overwritten unseen', async () => {
  await userEvent.fill(field('textarea'), 'mine');
  redraw('theirs', 2);
  expect(field('textarea').value).toBe('mine');
  expect(page.querySelector('.kx-field-note')?.textContent).toContain('theirs');
});

test('of a long text the note quotes what somebody else has changed, until the correction is saved', async () => {
  const lines = [...'abcdefghij'].map((letter) => `Line ${letter}: ${'load in through the yard. '.repeat(3)}`);
  draw(lines.join('\n'));
  await userEvent.fill(field('textarea'), lines.join('\n').replace('Line a', 'Line A'));
  // Each line has 86 characters and a line break, so both recorded texts are equal for 7 × 87 + 8
  // = 617 characters. The quote starts 40 before that, at 577, behind a “…”. The person's own
  // “Line A” plays no part, as the newest text is compared with the one that the typing began
  // from.
  redraw(lines.join('\n').replace('Line h: load in', 'Line h: The yard is closed, load in'), 2);
  const note = () => page.querySelector('.kx-field-note');
  expect(note()?.textContent).toMatch(/“…[^”]{1,60}The yard is closed/);
  formSaved(field('form'));
  expect(note()).toBeNull();
});

test('a saved form starts fresh', async () => {
  await userEvent.fill(field('textarea'), 'done');
  field('textarea').blur();
  expect([isBeingEdited(page), isBeingEdited(field('form'))]).toEqual([true, true]);
  formSaved(field('form'));
  redraw('done elsewhere');
  expect(field('textarea').value).toBe('done elsewhere');
});

test('a field that was saved while it had the focus stays saved when it is left', async () => {
  await userEvent.fill(field('textarea'), 'saved by itself');
  formSaved(field('form'));
  // Leaving the field can send a `change`. The save has made the typed text the recorded one, so
  // the two are equal and the control is not marked again.
  field('textarea').blur();
  expect(hasTyping(field('form'))).toBe(false);
});

test('among forms of one kind, the typing stays with its record', async () => {
  const list = (...ids: string[]) =>
    fill(
      page,
      html`${ids.map((id) => html`<form data-access-form="action"><input type="hidden" name="id" value="${id}"><input name="reason"></form>`)}`,
    );
  list('ines', 'sol');
  await userEvent.fill(field('form:last-child [name=reason]'), 'moved away');
  const typing = keepTyping(page);
  list('dev', 'sol', 'ines');
  typing.restore(page);
  expect([...page.querySelectorAll<HTMLInputElement>('[name=reason]')].map(({ value }) => value)).toEqual([
    '',
    'moved away',
    '',
  ]);
});

test('after a save, further typing is compared with what was saved', async () => {
  await userEvent.fill(field('textarea'), 'saved words');
  formSaved(field('form'));
  await userEvent.fill(field('textarea'), 'more');
  // The typing is now compared with “saved words”. If “old” were still the recorded text, this
  // redraw would look like news from somebody else.
  redraw('saved words');
  expect(field('textarea').value).toBe('more');
  expect(page.querySelector('.kx-field-note')).toBeNull();
});

test('what is typed while a form for something new is saved has not changed elsewhere', async () => {
  draw('');
  await userEvent.fill(field('textarea'), 'first');
  const values = valuesIn(field('form'));
  await userEvent.fill(field('textarea'), 'second');
  // The values were read at “first”, so the control, now at “second”, stays marked as changed. The
  // text recorded before the save is remembered for one redraw, which may show it again without a
  // note. After that, “theirs” is news.
  formSaved(field('form'), values);
  redraw('');
  expect(field('textarea').value).toBe('second');
  expect(page.querySelector('.kx-field-note')).toBeNull();
  redraw('theirs');
  expect(page.querySelector('.kx-field-note')?.textContent).toContain('theirs');
});

test('a quote begins with a whole emoji', async () => {
  // The emoji and 39 letters are 40 characters, so the quote starts at 40 - 40 = 0. In UTF-16
  // units they are 41, and a quote from 1 would cut the emoji in half.
  const before = `🎸${'a'.repeat(39)}`;
  draw(before);
  await userEvent.fill(field('textarea'), 'mine');
  redraw(`${before} and more`);
  expect(page.querySelector('.kx-field-note')?.textContent).toContain(`“${before}`);
});

test('after a conflict the fields show the newest record around the typing', async () => {
  await userEvent.fill(field('textarea'), 'mine');
  const form = page.querySelector('form') as HTMLFormElement;
  renewFields(form, html`<input name="name" value="Ines K."><textarea name="bio">theirs</textarea>`);
  expect(field('[name=name]').value).toBe('Ines K.');
  expect(field('textarea').value).toBe('mine');
  expect(page.querySelector('.kx-field-note')?.textContent).toContain('theirs');
});

test('a chosen file comes along where its field asks for it, until it is saved', async () => {
  const drawAgain = () => {
    const typing = keepTyping(page);
    fill(page, html`<form id="logo"><input type="file" name="logo" data-carried></form>`);
    typing.restore(page);
    return field('input').files?.[0]?.name;
  };
  drawAgain();
  await userEvent.upload(field('input'), new File(['x'], 'logo.png'));
  // The second redraw only finds the file if the first one marked the new field as changed too.
  expect([drawAgain(), drawAgain()]).toEqual(['logo.png', 'logo.png']);
  formSaved(field('form'));
  expect(drawAgain()).toBeUndefined();
});

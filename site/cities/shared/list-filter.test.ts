/*
 * Drives the list filter through a fold with three rows, in a section that is never attached to
 * the page. Each step types a text, fires the `input` event by hand and reads the state back from
 * the DOM.
 */
import { expect, test } from 'vitest';
import { built, html } from '../../kit/markup.ts';
import { fold } from '../../kit/parts.ts';
import { filterList } from './list-filter.ts';

test('a fold counts what is found in it, and stands afterwards as it did before', () => {
  const rows = ['bea', 'ines', 'rafa'].map((name) => html`<p data-match="${name}">${name}</p>`);
  const list = document.createElement('section');
  list.append(
    built(html`<input data-list-filter>${fold('Exit Sign', rows, { due: 3, attributes: html`data-match-group` })}
      <p data-no-match hidden>None.</p>`),
  );
  filterList(list, new AbortController().signal, (text, query) => text.includes(query));
  const field = list.querySelector('input') as HTMLInputElement;
  const group = list.querySelector('details') as HTMLDetailsElement;
  // Returns the fold's count, whether it is hidden, whether it is open, and whether the "None."
  // line shows.
  const after = (typed: string) => {
    field.value = typed;
    field.dispatchEvent(new Event('input'));
    const isNone = !list.querySelector<HTMLElement>('[data-no-match]')?.hidden;
    return [group.querySelector('.record-due')?.textContent, group.hidden, group.open, isNone];
  };
  // The matcher given above is a plain `includes`, so the spaces and the capital must be gone
  // before it runs.
  expect(after(' Ines ')).toEqual(['1', false, true, false]);
  expect(after('nobody').slice(1)).toEqual([true, true, true]);
  expect(after('')).toEqual(['3', false, false, false]);
});

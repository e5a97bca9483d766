/*
 * Runs the date and venue pickers in one form, as a member would use them, and reads the result
 * back from its form data. The dates come first, down to the last row, then the venue search with
 * mouse and keyboard, and finally the form's validity.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html } from '../../kit/markup.ts';
import { mountRequestOptions, readRequestOptions, requestDateMarkup, requestVenueMarkup } from './request-fields.ts';

test('removed dates are heard by the form, and venues hidden by a search or gone from the roster are still sent', async () => {
  const form = document.createElement('form');
  document.body.replaceChildren(form);
  const venues = requestVenueMarkup([{ id: 'kiln', name: 'Kiln Yard' }], ['kiln', 'closed']);
  fill(form, html`${requestDateMarkup(['2027-01-01', '2027-01-02', '2027-01-03'])}${venues}`);
  mountRequestOptions(form, new AbortController().signal);
  const heard: string[] = [];
  form.addEventListener('input', () => heard.push(readRequestOptions(new FormData(form)).preferredDates.join()));
  // Looks the buttons up again on each call, so the index counts the rows that are left.
  const remove = (at: number) => form.querySelectorAll<HTMLElement>('[data-remove-request-date]')[at]?.click();

  remove(1);
  expect(document.activeElement).toHaveProperty('value', '2027-01-03');
  remove(0);
  // Only one row is left here. It is emptied instead of removed, which is why the last entry heard
  // is an empty text.
  remove(0);
  expect(heard).toEqual(['2027-01-01,2027-01-03', '2027-01-03', '']);
  expect(form.querySelectorAll('[data-request-date-row]')).toHaveLength(1);

  await userEvent.click(form.querySelector('summary') as Element);
  await userEvent.fill(form.querySelector('[type=search]') as Element, 'nowhere');
  expect(form.querySelector('[data-request-venue-empty]')).toBeVisible();
  // Hiding a row does not untick its box, so both venues stay in the form data.
  expect(readRequestOptions(new FormData(form)).requestedVenueIds).toEqual(['kiln', 'closed']);

  (form.querySelector(':checked') as HTMLElement).click();
  await userEvent.fill(form.querySelector('[type=search]') as Element, 'kiln');
  // The first Enter ticks Kiln Yard again, and the second must not untick it.
  await userEvent.keyboard('{Enter}{Enter}');
  expect(readRequestOptions(new FormData(form)).requestedVenueIds).toEqual(['kiln', 'closed']);

  expect(form.checkValidity()).toBe(true);
  for (const box of form.querySelectorAll<HTMLInputElement>(':checked')) box.click();
  // Nothing is chosen now, so the typed venue would be missing.
  expect(form.checkValidity()).toBe(false);
});

/**
 * All forms alike: whoever loses the answer to a save, corrects a word and saves again hears that the first one
 * arrived. A record is then made once, and the correction stands where it can be saved.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, test } from '../town.ts';

/** Fills what must be filled, as somebody in a hurry would, and gives the field that takes free words. */
const fillIn = async (form: Locator): Promise<Locator> => {
  const name = await form.evaluate((element) => {
    for (let fold = element.closest('details'); fold; fold = fold.parentElement?.closest('details') ?? null)
      fold.open = true;
    const nextWeek = new Date(Date.now() + 7 * 86_400_000).toISOString().slice(0, 10);
    const entries: Record<string, string> = {
      date: nextWeek,
      time: '20:00',
      number: '1',
      url: 'https://words.example',
    };
    const controls = ([...(element as HTMLFormElement).elements] as HTMLInputElement[]).filter(
      (control) => control.willValidate && control.checkVisibility() && !control.readOnly,
    );
    const words =
      controls.find((control) => control.matches('textarea')) ?? controls.find(({ type }) => type === 'text');
    for (const control of controls) {
      if (control !== words && !control.validity.valueMissing) continue;
      if (control.type === 'checkbox') control.checked = true;
      else if (control instanceof HTMLSelectElement)
        control.value = [...control.options].find(({ value }) => value)?.value ?? '';
      else control.value = entries[control.type] ?? 'Word';
      for (const type of ['input', 'change']) control.dispatchEvent(new Event(type, { bubbles: true }));
    }
    return words?.name;
  });
  return form.locator(`[name="${name}"]`);
};

/** The first save is carried out, but what comes back is a cut line or a proxy's page. Gives the server's answers. */
const loseFirstAnswer = async (page: Page, isCut: boolean): Promise<number[]> => {
  const answers: number[] = [];
  await page.route('**/api/community/**', async (route) => {
    const request = route.request();
    // What pages send by themselves is left alone.
    if (request.method() === 'GET' || /(?:presence|seen|live|event)$/.test(request.url())) return route.fallback();
    const response = await route.fetch();
    answers.push(response.status());
    if (answers.length > 1) return route.fulfill({ response });
    if (isCut) return route.abort('connectionreset');
    return route.fulfill({ status: 504, contentType: 'text/html', body: '<h1>Gateway timeout</h1>' });
  });
  return answers;
};

/** What people have written and can still see, in whichever field it stands now. */
const written = (page: Page): Promise<string[]> =>
  page
    .locator('input, textarea')
    .evaluateAll((fields) =>
      fields.filter((field) => field.checkVisibility()).map((field) => (field as HTMLInputElement).value),
    );

const saved = (page: Page) =>
  page.waitForResponse((response) => response.request().method() !== 'GET' && response.ok());

/** The form is sent, its answer is lost, and it is sent again with another word. */
const correctAfterLoss = async (page: Page, button: string, correction: string, isCut: boolean) => {
  const submit = page.getByRole('button', { name: button, exact: true, includeHidden: true });
  const form = page.locator('main form').filter({ has: submit }).first();
  const answers = await loseFirstAnswer(page, isCut);
  const words = await fillIn(form);
  await form.locator(submit).click();
  await expect(form.getByRole('alert')).not.toBeEmpty();
  await words.fill(correction);
  await form.locator(submit).click();
  return { answers, form, submit, words };
};

const arrived = 'What you sent before did arrive, and is saved.';

/** In the record's own form the correction is saved with the button named last. A message that was sent has no such form. */
const makes = [
  ['sol', 'staff-show/coat-check-blues/incidents', 'Submit private report'],
  ['sol', 'staff-show/coat-check-blues/promo-links', 'Create tracking link'],
  ['sol', 'staff-show/coat-check-blues/audit', 'Save audit', 'Save audit'],
  ['sol', 'operations/last-warm-night/closeout', 'Assign follow-up'],
  ['sol', 'operations/exit-sign/booking', 'Save date request', 'Save venue hold'],
  ['sol', 'series/new?manage=1', 'Save series', 'Save series'],
  ['sol', 'work/new-show', 'Create show draft'],
  ['sol', 'work/marketing/show/low-tide-signal/item/new', 'Save working draft', 'Save working draft'],
  ['juno.park', 'resources/your-first-basement-show/correction', 'Send private correction'],
  ['juno.park', 'band-inquiry/velvet-hinge/press', 'Send private inquiry'],
  ['juno.park', 'journal', 'Save memory'],
] as const;

for (const [at, [who, address, button, next]] of makes.entries())
  test(`#/${address}, “${button}”: one record is made`, async ({ page, town }) => {
    await town.enter(page, who, `#/${address}`);
    const { answers } = await correctAfterLoss(page, button, 'Corrected', at % 2 === 0);
    await expect(page.getByText(arrived).first()).toBeVisible();
    await expect.poll(() => written(page)).toContain('Corrected');
    // The correction is refused, and the first try is answered once more.
    expect(answers.slice(0, 3)).toEqual([expect.any(Number), 409, answers[0]]);
    if (!next) return;
    const own = page.locator('form').filter({ hasText: arrived });
    const isSaved = saved(page);
    await own.getByRole('button', { name: next, exact: true }).click();
    await isSaved;
    await page.reload();
    await expect
      .poll(() =>
        page
          .locator('input, textarea')
          .evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value)),
      )
      .toContain('Corrected');
  });

const changes = [
  ['sol', 'event-edit/low-tide-signal', 'Save show'],
  ['sol', 'work/directory/band/dial-tone-choir', 'Save overrides'],
  ['sol', 'directory/edit/person/person-sol', 'Save directory choices'],
] as const;

for (const [at, [who, address, button]] of changes.entries())
  test(`#/${address}, “${button}”: the correction is saved`, async ({ page, town }) => {
    await town.enter(page, who, `#/${address}`);
    const { answers, form, submit, words } = await correctAfterLoss(page, button, 'Words', at % 2 === 0);
    await expect.poll(() => answers.slice(0, 2)).toEqual([expect.any(Number), 409]);
    await expect(form.getByRole('alert')).toContainText(/did arrive|may be your own change/);
    await expect(words).toHaveValue('Words');
    const isSaved = saved(page);
    await form.locator(submit).click();
    await isSaved;
  });

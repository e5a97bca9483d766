/** The tabs of the page editor. All belong to one form, and each shows a part of it. */
import { unfold } from '../../kit/page/folds.ts';
import type { EditorTab } from './profile-editor-form.ts';

const tabsOf = (form: HTMLFormElement) => [...form.querySelectorAll<HTMLButtonElement>('[data-profile-tab]')];

/**
 * Leaves one tab with tabIndex 0, so Tab reaches the row once and the arrow keys move within it.
 */
export const selectTab = (form: HTMLFormElement, tab: string): void => {
  form.dataset.profileEditorTab = tab;
  for (const button of tabsOf(form)) {
    const isChosen = button.dataset.profileTab === tab;
    button.ariaSelected = String(isChosen);
    button.tabIndex = isChosen ? 0 : -1;
    if (isChosen) form.querySelector('[role=tabpanel]')?.setAttribute('aria-labelledby', button.id);
  }
  // Closes the open card menus too, so revealField has to select the tab before it unfolds the
  // menu of a field.
  for (const menu of form.querySelectorAll<HTMLDetailsElement>('[name="profile-card-edit"][open]')) menu.open = false;
};

const tabSteps: Record<string, (at: number, count: number) => number> = {
  // Adding the count keeps the result from going below zero: from the first of four tabs, (0 + 4 -
  // 1) % 4 is 3.
  ArrowLeft: (at, count) => (at + count - 1) % count,
  ArrowRight: (at, count) => (at + 1) % count,
  Home: () => 0,
  End: (_, count) => count - 1,
};

export const moveAmongTabs = (form: HTMLFormElement, event: KeyboardEvent): void => {
  const tabs = tabsOf(form);
  const at = tabs.indexOf(event.target as HTMLButtonElement);
  // A key without a step gives index -1, which finds no tab, so that key keeps its normal effect.
  const next = at >= 0 && tabs[tabSteps[event.key]?.(at, tabs.length) ?? -1];
  if (!next) return;
  event.preventDefault();
  selectTab(form, next.dataset.profileTab as string);
  next.focus();
};

/** Opens the tab and the menu in which a field is. */
export const revealField = (form: HTMLFormElement, field: Element): void => {
  const panel = field.closest<HTMLElement>('[data-profile-editor-panel]');
  const tab: EditorTab = (panel?.dataset.profileEditorPanel as EditorTab) ?? 'identity';
  // Selecting the tab that is already shown would close its open menus.
  if (form.dataset.profileEditorTab !== tab) selectTab(form, tab);
  unfold(field);
};

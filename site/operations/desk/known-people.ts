/** The people of the shows that were loaded, for forms that need them when their role or type is changed. */
import type { ShowOperationsView } from '../../records/operations-records.ts';
import { showPath } from '../shared/desk-parts.ts';

export type People = Pick<ShowOperationsView, 'event' | 'members'>;

const byShowPath = new Map<string, People>();

export const rememberPeople = <View extends People>(view: View): View => {
  const { event, members } = view;
  byShowPath.set(showPath(view, ''), { event, members });
  return view;
};

export const peopleOf = (form: HTMLFormElement): People | undefined =>
  byShowPath.get(form.dataset.agencyForm?.replace(/[^/]*$/, '') ?? '');

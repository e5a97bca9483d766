/** Open work for members: the list, and one opportunity with its actions. */
import { path } from '../../kit/answers.ts';
import { drawAfterWrite } from '../../kit/forms/after-write.ts';
import type { Sending } from '../../kit/forms/form-sender.ts';
import { withQuery } from '../../kit/return-links.ts';
import type { ScreenHelpers, Visit } from '../../kit/room.ts';
import type { CrewOpportunity, OpportunityList, OpportunityOptions } from '../../records/open-work-records.ts';
import { working } from './frame.ts';
import { actionOf, workDetail } from './work-detail.ts';
import { workList } from './work-list.ts';

export const createCrewOpportunitiesUI = (shell: ScreenHelpers) => {
  const { api, state } = shell;
  // Set when an opportunity is drawn and read when its form is sent, so `action` depends on
  // `opportunity` having run.
  let shown: CrewOpportunity;

  // Starts both requests at once and gives their answers as a pair; if either fails, so does the
  // whole. `list` spreads the pair into the arguments of `workList`.
  const withOptions = <Answer>(visit: Visit, route: string) =>
    visit.fresh(Promise.all([api<Answer>(route), api<OpportunityOptions>('/workspace/opportunities/options')]));

  const action: Sending<unknown> = {
    send: (form, data, requestId) =>
      working(form, () =>
        api(path`/workspace/opportunities/${shown.id}`, 'POST', actionOf(shown, form, data, requestId)),
      ),
    // The revision in the form's markup joins those of the opportunity and the application, such
    // as "4 2", so a change to either gives a different value.
    beside: ({ dataset }) => [shown.id, dataset.revision],
    saved: () => drawAfterWrite(shell),
    elsewhere: 'Open work saved.',
    onConflict: 'drawn',
  };

  return {
    async list(visit: Visit) {
      const route = withQuery('/workspace/opportunities', visit.query);
      return workList(visit, ...(await withOptions<OpportunityList>(visit, route)));
    },
    async opportunity(visit: Visit<{ opportunity: string }>) {
      const [work, options] = await withOptions<CrewOpportunity>(
        visit,
        path`/workspace/opportunities/${visit.params.opportunity}`,
      );
      // `||` also passes over an empty display name, down to the username.
      const { profile, user } = state.session;
      // Assigned after the answers have arrived, so a failed load leaves the earlier opportunity
      // in place.
      shown = work;
      return workDetail(visit, work, options, profile?.display_name || profile?.username || user?.username || '');
    },
    action,
  };
};

export type CrewOpportunitiesUI = ReturnType<typeof createCrewOpportunitiesUI>;

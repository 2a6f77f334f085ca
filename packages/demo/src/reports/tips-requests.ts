/*
 * Answers the personal and the team tips report for whoever is acting, and returns undefined for
 * any other path or method. The cashier comes from the request or else from the demo session; the
 * team report also needs a sufficient role, or it throws `DemoForbidden`.
 */
import { getLocalDemoSession } from '@brivel/core';
import { recordsIn } from '@brivel/core/values';
import type { LocalDemoState } from '../commerce/state';
import { DemoForbidden, type PersonalRequest } from '../network/router';
import { routeRequest } from '../routes';
import { handleLocalDemoWorkforce } from '../workforce';
import { localDemoPersonalTips, localDemoTeamTips } from './tips-report';
import { canViewTeamTips } from './tips-rules';

/** The two reports that depend on who asks. */
export function answerTipsReport(request: PersonalRequest, state: LocalDemoState): unknown {
  const { path, method, query } = routeRequest(request.demoPath, request.method, {}, state);
  if (method !== 'GET') return undefined;
  const session = getLocalDemoSession();
  const cashierId = request.actingCashierId ?? session?.cashierId;
  if (path === 'reports/my-tips') return localDemoPersonalTips(state, query, Number(cashierId));
  if (path !== 'reports/team-tips') return undefined;

  const staff = handleLocalDemoWorkforce(`workforce/employees?storeId=${query.get('storeId')}`, 'GET', {}, state);
  // The role is looked up among the staff of the store in the query; a cashier who is not listed
  // there has none to show.
  const cashier = recordsIn(staff).find(({ id }) => id === Number(cashierId));
  if (!canViewTeamTips(session?.cashierRole, cashierId, cashier?.role)) {
    throw new DemoForbidden('Team tips are available to owners, admins and managers.');
  }
  return localDemoTeamTips(state, query);
}

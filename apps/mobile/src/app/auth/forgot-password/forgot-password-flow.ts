import { cashierApi, sessionRepository } from '@brivel/api';
import { createStore, getActiveCashierSession } from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import type { ForgotPasswordParams, LoginParams } from '../../common';
import { describeAccount } from '../account/identity';
import { findWorkspace, tenantSlugOf } from '../account/workspace-lookup';
import { authTexts } from '../auth-texts';
import { briefMessage } from '../brief-message';

export interface ForgotPasswordState {
  readonly account: string;
  /** Empty means that it is looked up for the account. */
  readonly workspace: string;
  readonly busy: boolean;
  readonly sent: boolean;
  readonly error: string | null;
}

/** The app changes no password: it has a one-time code sent, with which the person then signs in. */
export function createForgotPasswordFlow({ username = '', tenantSlug }: ForgotPasswordParams = {}) {
  let isWorkspaceTyped = false;
  const { getState, subscribe, setState } = createStore<ForgotPasswordState>({
    account: username,
    workspace: tenantSlug ?? trimmedText(getActiveCashierSession().tenantName),
    busy: false,
    sent: false,
    error: null,
  });

  return {
    getState,
    subscribe,
    /** The first workspace is that of the first account, and another one may belong elsewhere. */
    setAccount: (account: string): void => setState(isWorkspaceTyped ? { account } : { account, workspace: '' }),
    setWorkspace(workspace: string): void {
      isWorkspaceTyped = true;
      setState({ workspace });
    },

    async sendCode(): Promise<void> {
      const { account, workspace, busy } = getState();
      if (busy) return;
      const { isValid, type, identifier } = describeAccount(account);
      if (!isValid) return setState({ error: authTexts[type === 'mobile' ? 'invalidMobile' : 'invalidEmail'] });

      setState({ busy: true, error: null });
      try {
        const slug = tenantSlugOf(workspace) ?? (await findWorkspace(identifier));
        if (!slug) throw new Error('No workspace found for this account.');
        await sessionRepository.saveTenantSlug(slug);
        await cashierApi.auth.generateOtp(identifier, slug);
        setState({ workspace: slug, sent: true });
      } catch (error) {
        setState({ error: briefMessage(error, 140, 'Unable to send reset code.') });
      } finally {
        setState({ busy: false });
      }
    },

    loginParams(): LoginParams {
      const { account, workspace } = getState();
      return { tenantSlug: workspace.trim(), username: account.trim(), authMode: 'otp' };
    },
  };
}

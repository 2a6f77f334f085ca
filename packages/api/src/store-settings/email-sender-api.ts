import type { ApiClient } from '../client';
import { operations, serviceCalls, type RequestBody } from '../domains/support';
import { encoded, path } from '../paths';
import type { EmailSenderPurpose, EmailSenderSettings, EmailSenderStatus } from './email-senders';

/** The mailboxes from which a store's receipts and campaigns go out. */
export function createEmailSenderApi(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'settings' });

  return operations({
    fetchStatus: () => api.get<EmailSenderStatus>('email-senders'),
    fetchSettings: () => api.get<EmailSenderSettings>('email-senders/settings'),
    updateLimit: (purpose: EmailSenderPurpose, dailySendLimit: number) =>
      api.patch('email-senders/limit', { purpose, dailySendLimit }),
    fetchAudit: (limit: number = 25) => api.get(path`email-senders/audit?limit=${limit}`),
    saveSmtp: (settings: RequestBody) => api.post('email-senders/smtp', settings),
    startOAuth: (
      provider: string,
      redirectUri: string,
      purpose: EmailSenderPurpose = 'SYSTEM',
      expectedFromEmail?: string,
    ) => api.post('email-senders/oauth/authorize', { provider, redirectUri, purpose, expectedFromEmail }),
    test: (toEmail: string, purpose: EmailSenderPurpose) => api.post('email-senders/test', { toEmail, purpose }),
    disconnect: (purpose?: EmailSenderPurpose) =>
      api.delete(purpose ? path`email-senders?purpose=${encoded(purpose)}` : 'email-senders'),
  });
}

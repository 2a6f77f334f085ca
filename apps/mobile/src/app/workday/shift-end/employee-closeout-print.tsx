import { cashierApi } from '@brivel/api';
import { failureMessage } from '@brivel/core/values';
import { Action, Stack, Text } from '@brivel/ui';
import { useState } from 'react';
import { CLOSEOUT_SENT, printEmployeeCloseoutReport } from './print-closeout';

export interface EmployeeCloseoutPrintProps {
  readonly storeId: number;
  readonly sessionId: number;
}

const FAILED = 'Could not print closeout. Please try again.';

async function fetchAndPrint(session: EmployeeCloseoutPrintProps): Promise<string> {
  try {
    const report = await cashierApi.reports.getEmployeeCloseout(session);
    const { success, message } = await printEmployeeCloseoutReport(report);
    return success ? CLOSEOUT_SENT : message || FAILED;
  } catch (error) {
    return failureMessage(error, FAILED);
  }
}

export function EmployeeCloseoutPrint(session: EmployeeCloseoutPrintProps) {
  const [{ busy, message }, setProgress] = useState({ busy: false, message: '' });

  async function print(): Promise<void> {
    setProgress({ busy: true, message: '' });
    setProgress({ busy: false, message: await fetchAndPrint(session) });
  }

  return (
    <Stack gap="xs">
      <Action
        label={busy ? 'Printing closeout…' : 'Print my closeout report'}
        disabled={busy}
        onPress={() => void print()}
      />
      {message ? (
        <Text role="status" aria-live="polite" align="center" tone={message === CLOSEOUT_SENT ? 'success' : 'danger'}>
          {message}
        </Text>
      ) : null}
    </Stack>
  );
}

import { cashierApi } from '@brivel/api';
import { failureMessage } from '@brivel/core/values';
import { Action, Stack, Text } from '@brivel/ui';
import { useState } from 'react';
import { printEmployeeCloseout } from './print-closeout';

export interface EmployeeCloseoutPrintProps {
  readonly storeId: number;
  readonly userId: number;
  readonly sessionId: number;
  /** From then on it says here how the printing went. */
  readonly onPrint?: () => void;
}

const FAILED = 'Could not print closeout. Please try again.';

export function EmployeeCloseoutPrint({ onPrint, ...session }: EmployeeCloseoutPrintProps) {
  const [{ busy, success, message }, setProgress] = useState({ busy: false, success: false, message: '' });

  async function print(): Promise<void> {
    setProgress({ busy: true, success: false, message: '' });
    onPrint?.();
    const printing = printEmployeeCloseout(session.userId, () => cashierApi.reports.getEmployeeCloseout(session));
    const result = await printing.catch((error: unknown) => ({
      success: false,
      message: failureMessage(error, FAILED),
    }));
    setProgress({ busy: false, success: result.success, message: result.message || FAILED });
  }

  return (
    <Stack gap="xs">
      <Action
        label={busy ? 'Printing closeout…' : 'Print my closeout report'}
        disabled={busy}
        onPress={() => void print()}
      />
      {message ? (
        <Text role="status" aria-live="polite" align="center" tone={success ? 'success' : 'danger'}>
          {message}
        </Text>
      ) : null}
    </Stack>
  );
}

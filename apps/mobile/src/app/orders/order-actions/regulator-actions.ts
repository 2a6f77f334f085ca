import { brivelApi } from '@brivel/api';
import { trimmedText } from '@brivel/core/values';
import type { CannabisComplianceStatus } from '@brivel/records';
import { sentDispenses } from '@brivel/regulator';
import type { ActionContext } from './action-context';
import { orNone } from './state-hold';

const VOID_UNCONFIRMED = 'RLD has not confirmed the void. Review its status and reconcile before retrying.';

export function regulatorActions(context: ActionContext) {
  const { orderId, getState, setState } = context;
  const regulator = brivelApi.cannabisCompliance;

  /** Fails, so that the void's sheet stays and shows why. */
  async function submitRldVoid(input: { readonly voidReason?: string; readonly reason?: string }): Promise<void> {
    const facts = context.facts();
    if (!facts || !getState().compliance) return;
    await context.whileBusy(async () => {
      try {
        if (!facts.cashierIsAdmin) throw new Error('An Admin or Owner cashier is required.');
        const compliance = await regulator.voidDispense(orderId, trimmedText(input.voidReason ?? input.reason));
        setState({ compliance });
        if (compliance.status !== 'VOIDED') throw new Error(compliance.errorMessage || VOID_UNCONFIRMED);
      } catch (error) {
        const compliance = await orNone(regulator.statusWithAudit(orderId));
        if (compliance) setState({ compliance });
        context.report('RLD sale void failed.')(error);
        throw error;
      }
      context.closeSheet('rldVoid');
      await context.finish('RLD sale void confirmed. Payment refunds are tracked separately.');
    });
  }

  const handleReconcileRld = () =>
    context.run('RLD reconciliation failed.', async () => {
      await regulator.reconcile(orderId);
      sentDispenses.forget(orderId);
      setState({ compliance: (await regulator.statusWithAudit(orderId)) ?? null });
    });

  function handleGapSaleAuthorized({ captureMode }: Pick<CannabisComplianceStatus, 'captureMode'>): Promise<void> {
    const { compliance } = getState();
    setState({
      gramLimit: null,
      compliance: compliance && { ...compliance, captureMode, errorCode: 'RLD_GRAM_LIMIT_REJECTION' },
    });
    return context.finish('Gap sale authorized. Payment is still due. Tap Charge saved order to finish this sale.');
  }

  function closeGramLimit(): void {
    setState({ gramLimit: null });
    context.closeSheet('cash');
  }

  return { submitRldVoid, handleReconcileRld, handleGapSaleAuthorized, closeGramLimit };
}

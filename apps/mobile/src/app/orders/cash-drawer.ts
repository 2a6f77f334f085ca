import { loadOpenDrawerOnCash, printService } from '@brivel/printing';
import { toastMessage } from '@brivel/ui/messages';

/** Once cash or its refund is recorded. Never rejects: that stands, whatever the drawer does. */
export async function openDrawerForCash(): Promise<void> {
  if (!(await loadOpenDrawerOnCash().catch(() => false))) return;
  const { success, message } = await printService.openCashDrawer('Brivel Receipt');
  if (!success) toastMessage.errorToastWithClose(`Cash drawer did not open: ${message}`);
}

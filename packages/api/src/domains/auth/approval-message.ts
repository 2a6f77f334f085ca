const MESSAGES = new Map([
  ['READY', 'Your workspace is ready. You can sign in.'],
  ['REJECTED', 'Your workspace request was declined. Contact Brivel support.'],
  ['FAILED', 'Your request was approved, but setup needs attention from Brivel.'],
  ['PROVISIONING', 'Your request was approved. Your workspace is being prepared.'],
  ['APPROVED', 'Your request was approved. Workspace setup will begin shortly.'],
]);

/** What the sign-up screens say about a request's status. */
export function tenantApprovalMessage(status: string | null | undefined): string {
  return MESSAGES.get(status ?? '') ?? 'Your email is verified. Waiting for Brivel to approve your workspace.';
}

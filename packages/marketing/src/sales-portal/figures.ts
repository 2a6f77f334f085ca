// No caller in the app.
interface WithStatus {
  readonly status?: string | null;
}

export interface SalesPortalData {
  readonly dashboard?: {
    readonly openLeadCount?: number | null;
    readonly activeOpportunityCount?: number | null;
    readonly unreadNotificationCount?: number | null;
    readonly assignedTenantCount?: number | null;
  } | null;
  readonly leads?: readonly unknown[] | null;
  readonly opportunities?: readonly unknown[] | null;
  readonly tasks?: readonly WithStatus[] | null;
  readonly notifications?: readonly { readonly read?: boolean | null }[] | null;
}

/** In cents. */
export function commissionTotals(
  commissions: readonly (WithStatus & { readonly commissionAmountCents?: number | null })[],
  payouts: readonly (WithStatus & { readonly amountCents?: number | null })[],
) {
  const earned = (status: string) =>
    commissions.reduce((sum, row) => sum + (row.status === status ? (row.commissionAmountCents ?? 0) : 0), 0);
  return {
    pending: earned('PENDING'),
    approved: earned('APPROVED'),
    paid: payouts.reduce((sum, row) => sum + (row.status === 'PAID' ? (row.amountCents ?? 0) : 0), 0),
  };
}

/** The dashboard's own count where it has one, else that of the list. */
export function salesmanMetrics({ dashboard, leads, opportunities, tasks, notifications }: SalesPortalData) {
  const unread = notifications?.filter(({ read }) => !read);
  return [
    { label: 'Open leads', value: dashboard?.openLeadCount ?? leads?.length ?? 0 },
    { label: 'Opportunities', value: dashboard?.activeOpportunityCount ?? opportunities?.length ?? 0 },
    { label: 'Open tasks', value: tasks?.filter(({ status }) => status?.toUpperCase() !== 'DONE').length ?? 0 },
    { label: 'Unread alerts', value: dashboard?.unreadNotificationCount ?? unread?.length ?? 0 },
    { label: 'Assigned stores', value: dashboard?.assignedTenantCount ?? 0 },
  ];
}

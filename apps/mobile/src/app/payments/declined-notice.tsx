import { Notice, Text } from '@brivel/ui';

export interface DeclinedPaymentNotice {
  readonly message: string;
  readonly detail?: string | null;
}

/** For whatever asks for another payment of the same order: it lies over the place where the reason stood. */
export function DeclinedNotice({ notice }: { readonly notice?: DeclinedPaymentNotice | null }) {
  return notice ? (
    <Notice kind="error" title="Previous card was declined" message={notice.message}>
      {notice.detail ? <Text variant="caption">{notice.detail}</Text> : null}
    </Notice>
  ) : null;
}

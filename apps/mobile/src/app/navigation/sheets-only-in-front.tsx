import { Coverable } from '@brivel/ui';
import { useIsFocused } from '@react-navigation/native';
import type { ReactNode } from 'react';

/**
 * Withdraws a screen's sheets while another screen is in front. A paid sale's sheet leads to guided help and on to the
 * printer settings, and would otherwise lie over both.
 */
export function SheetsOnlyInFront({ children }: { readonly children: ReactNode }) {
  return <Coverable covered={!useIsFocused()}>{children}</Coverable>;
}

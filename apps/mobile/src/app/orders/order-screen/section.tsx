import { Card, Row, Text, useLayout } from '@brivel/ui';
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import type { OrderFacts } from '../order-actions/order-facts';
import type { OrderFlow } from '../order-actions/order-flow';
import type { OrderState } from '../order-actions/order-state';

/** What each part of the order's page is drawn from. */
export interface OrderView {
  readonly flow: OrderFlow;
  readonly state: OrderState;
  readonly facts: OrderFacts;
}

/** Of the window. From here on the left column has room for things side by side that otherwise stand below each other. */
const ROOMY_FROM = 1100;

export const useRoomyColumn = (): boolean => useLayout().width >= ROOMY_FROM;

interface SectionProps {
  readonly title: string;
  /** At the end of the title's line. */
  readonly trailing?: ReactNode;
  readonly children: ReactNode;
}

export function Section({ title, trailing, children }: SectionProps) {
  return (
    <Card role="group" aria-label={title}>
      <Row wrap>
        <Text variant="subheading" style={styles.title}>
          {title}
        </Text>
        {trailing}
      </Row>
      {children}
    </Card>
  );
}

export function Note({ children, alert }: { readonly children: ReactNode; readonly alert?: boolean }) {
  return (
    <Text variant="caption" tone={alert ? 'warning' : 'muted'} role={alert ? 'alert' : undefined}>
      {children}
    </Text>
  );
}

const styles = StyleSheet.create({ title: { flexGrow: 1 } });

import { errorText } from '@brivel/core/values';
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { Button } from '../controls/button';
import { EmptyState } from '../feedback/states';
import { Screen } from '../layout/screen';
import { Card } from '../surfaces/card';

/** What the runtime error logger takes. */
export interface RenderErrorReport {
  readonly scope: string;
  readonly severity: 'CRITICAL';
  readonly title: string;
  readonly error: unknown;
  readonly description: string;
  readonly stackTrace?: string;
  readonly componentStack?: string;
  readonly affectedComponents: string[];
}

export interface KovraErrorBoundaryProps {
  readonly report: (failure: RenderErrorReport) => void;
  readonly children?: ReactNode;
}

interface BoundaryState {
  /** Wrapped, since anything can be thrown, even null. */
  readonly caught: { readonly error: unknown } | null;
}

/** Replaces a view tree that failed to render by a panel from which it can be tried again. */
export class KovraErrorBoundary extends Component<KovraErrorBoundaryProps, BoundaryState> {
  override state: BoundaryState = { caught: null };

  static getDerivedStateFromError(error: unknown): BoundaryState {
    return { caught: { error } };
  }

  override componentDidCatch(error: unknown, info: ErrorInfo): void {
    this.props.report({
      // The logger always reports a scope that contains "error-boundary".
      scope: 'view-error-boundary',
      severity: 'CRITICAL',
      title: 'View tree render error',
      error,
      description: errorText(error),
      stackTrace: error instanceof Error ? error.stack : undefined,
      componentStack: info.componentStack ?? undefined,
      affectedComponents: ['apps/mobile/src/app/app.tsx', 'view tree'],
    });
  }

  override render(): ReactNode {
    return this.state.caught ? <ErrorPanel onRetry={() => this.setState({ caught: null })} /> : this.props.children;
  }
}

function ErrorPanel({ onRetry }: { readonly onRetry: () => void }) {
  return (
    <Screen width="form" centered>
      <Card raised role="alert">
        <EmptyState
          icon="warning"
          tone="danger"
          title="Something went wrong"
          message="The error was logged for review. Restart this screen to continue."
        >
          <Button label="Try again" onPress={onRetry} />
        </EmptyState>
      </Card>
    </Screen>
  );
}

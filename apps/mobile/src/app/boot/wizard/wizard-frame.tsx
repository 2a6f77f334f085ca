import {
  Button,
  Card,
  IconTile,
  Notice,
  Row,
  Screen,
  space,
  StepProgress,
  TappedPage,
  Text,
  useLayout,
  type IconName,
} from '@brivel/ui';
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';

const WIZARD_WIDTH = 720;

export interface WizardPage {
  /** Stands above the progress bar. */
  readonly name: string;
  readonly title: string;
  readonly icon: IconName;
  readonly panel: ReactNode;
}

interface WizardControls {
  readonly error: string | null;
  readonly busy: boolean;
  readonly canGoBack: boolean;
  readonly canAdvance: boolean;
  /** In place of "Next". */
  readonly nextLabel?: string;
  readonly nextAccessibleName?: string;
  readonly onBack: () => void;
  readonly onNext: () => void;
}

export interface WizardFrameProps extends WizardControls {
  readonly page: WizardPage;
  /** Counted from 0. The last step only confirms, and has no buttons. */
  readonly step: number;
  readonly stepCount: number;
}

/** The progress above and the buttons below stay in place from step to step; only the card between them changes. */
export function WizardFrame({ page, step, stepCount, ...controls }: WizardFrameProps) {
  const { isTablet } = useLayout();
  return (
    <Screen width={WIZARD_WIDTH} footer={step < stepCount - 1 && <WizardButtons step={step} {...controls} />}>
      <Text variant="heading" tone="primary" align="center" aria-level={1} style={isTablet && styles.brand}>
        Brivel
      </Text>
      <StepProgress step={step + 1} count={stepCount} label={page.name} />
      <Card key={step} raised style={[styles.card, isTablet && styles.roomy]}>
        <Row gap={isTablet ? 'lg' : 'md'}>
          <IconTile name={page.icon} size={isTablet ? 48 : 40} />
          <Text variant={isTablet ? 'title' : 'heading'} aria-level={2} style={styles.title}>
            {page.title}
          </Text>
        </Row>
        {page.panel}
      </Card>
    </Screen>
  );
}

function WizardButtons({ step, ...props }: WizardControls & { readonly step: number }) {
  return (
    <>
      <Notice kind="error" message={props.error} />
      <Row gap="md">
        <Button
          large
          variant="secondary"
          label="Back"
          disabled={props.busy || !props.canGoBack}
          onPress={props.onBack}
          style={styles.back}
        />
        <TappedPage value={`step ${step}`}>
          <Button
            large
            label={props.nextLabel ?? 'Next'}
            aria-label={props.nextAccessibleName}
            busy={props.busy}
            disabled={!props.canAdvance}
            onPress={props.onNext}
            style={styles.next}
          />
        </TappedPage>
      </Row>
    </>
  );
}

const styles = StyleSheet.create({
  brand: { marginTop: space.sm },
  title: { flex: 1 },
  card: { gap: space.lg },
  roomy: { padding: space.xxl },
  back: { flex: 1 },
  next: { flex: 2 },
});

import { Button, FORM_SCROLLING, Notice, Row, Sheet, sizes, space, Stack, Text, useLayout } from '@brivel/ui';
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';

const SIDE_BY_SIDE_WIDTH = 720;

interface LabelSheetProps {
  readonly visible: boolean;
  readonly title: string;
  readonly subtitle: string;
  readonly previewSubtitle: string;
  readonly preview: ReactNode;
  readonly error: string | null;
  readonly isBusy: boolean;
  readonly closeLabel: string;
  readonly onClose: () => void;
  readonly printLabel: string;
  readonly canPrint: boolean;
  readonly onPrint: () => void;
  /** The form. */
  readonly children: ReactNode;
}

export function LabelSheet({ visible, title, subtitle, onClose, children, ...props }: LabelSheetProps) {
  const { width, gutter } = useLayout();
  const isSideBySide = width >= SIDE_BY_SIDE_WIDTH;
  const preview = (
    <Stack gap="md">
      <Stack gap="none">
        <Text variant="subheading">Label preview</Text>
        <Text tone="muted">{props.previewSubtitle}</Text>
      </Stack>
      {props.preview}
      <Text variant="caption" tone="muted">
        Rendered from the same ZPL sent to the configured label printer.
      </Text>
    </Stack>
  );
  const footer = (
    <>
      {props.error ? <Notice kind="error" message={props.error} /> : null}
      <Row>
        <Button large variant="secondary" label={props.closeLabel} disabled={props.isBusy} onPress={onClose} />
        <Button
          large
          variant="primary"
          icon="printer"
          label={props.printLabel}
          disabled={!props.canPrint}
          onPress={props.onPrint}
          style={styles.grow}
        />
      </Row>
    </>
  );

  return (
    <Sheet
      {...{ visible, title, subtitle, onClose, footer }}
      closeLabel={null}
      keepOnTapOutside
      width="page"
      tall
      scroll={false}
    >
      <View style={[styles.panes, { marginBottom: -gutter }]}>
        <ScrollView {...FORM_SCROLLING} style={styles.grow} contentContainerStyle={styles.pane}>
          {children}
          {!isSideBySide && preview}
        </ScrollView>
        {isSideBySide && (
          // It holds no control, so the keyboard must be able to stop on it to scroll it.
          <ScrollView {...FORM_SCROLLING} tabIndex={0} style={styles.side} contentContainerStyle={styles.pane}>
            {preview}
          </ScrollView>
        )}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  grow: { flex: 1 },
  // The panes' padding keeps focus rings from being cut off at their edges.
  panes: { flex: 1, flexDirection: 'row', gap: space.lg, margin: -space.xs },
  pane: { gap: space.lg, padding: space.xs, paddingBottom: space.lg },
  side: { width: sizes.sidePane, flexGrow: 0, flexShrink: 0 },
});

import { useStore } from '@brivel/core';
import { isRldImportRunning, type RldImportReview, setMobileRldReviewOpen } from '@brivel/regulator';
import { Badge, BusyState, Button, Notice, Sheet, Stack, Text, useLayout, useTypingIn } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { type ReviewSummary, summarizeReview } from './import-choices';
import type { OfImport } from './import-notice-flow';
import { ReviewList } from './review-list';

const TITLE = 'Import RLD products';

export function ReviewWorkspace({ flow, review }: OfImport & { readonly review: RldImportReview }) {
  const choices = useStore(flow, (state) => state.choices);
  const summary = summarizeReview(review, choices);
  const { loading, error, rows } = review;
  const { isTablet } = useLayout();
  // Above a phone's keyboard there is room for the search and what it finds alone.
  const isTyping = useTypingIn('sheet') && !isTablet;

  function body() {
    if (loading) return <BusyState message="Loading RLD inventory… You can close this and keep using the app." />;
    if (!error) return <ReviewList flow={flow} rows={rows} summary={summary} />;
    return (
      <Stack align="flex-start">
        <Notice kind="error" message={error} style={styles.wide} />
        <Button label="Try again" variant="primary" onPress={flow.tryAgain} />
      </Stack>
    );
  }

  return (
    <Sheet
      visible
      width="full"
      scroll={false}
      title={TITLE}
      header={!isTyping && <Header summary={summary} />}
      closeLabel="Close RLD product import"
      onClose={() => setMobileRldReviewOpen(false)}
      footer={summary.toImport > 0 && !isTyping && <ImportBar flow={flow} summary={summary} />}
    >
      {body()}
    </Sheet>
  );
}

function Header({ summary: { selected, inStock, toRepair } }: { readonly summary: ReviewSummary }) {
  const repairs = toRepair > 0 ? ` · ${toRepair} need repair` : '';
  return (
    <Stack gap="xs" grow>
      <Text variant="eyebrow" tone="primary">
        RLD INVENTORY SYNC
      </Text>
      <Text variant="heading">{TITLE}</Text>
      <Text variant="caption" tone="muted">
        Choose products to add to your menu. Finish pricing and required details when adding them to the cart.
      </Text>
      <Badge tone="primary" label={`${selected} selected · ${inStock} in stock${repairs}`} />
    </Stack>
  );
}

function ImportBar({ flow, summary }: OfImport & { readonly summary: ReviewSummary }) {
  const isRunning = useStore(flow, (state) => isRldImportRunning(state.job));
  const { isTablet } = useLayout();
  return (
    <Stack gap="sm" style={isTablet && styles.bar}>
      <Text
        tone="muted"
        align="center"
        tabular
      >{`${summary.selected} selected · Import continues across screens`}</Text>
      <Button
        label="Import Now, Set Up Later"
        variant="primary"
        large
        disabled={!summary.isComplete || isRunning}
        onPress={flow.importSelected}
      />
    </Stack>
  );
}

const styles = StyleSheet.create({
  wide: { alignSelf: 'stretch' },
  bar: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
});

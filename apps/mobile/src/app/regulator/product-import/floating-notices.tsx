import { useStore } from '@brivel/core';
import {
  isRldImportRunning,
  mobileRldProductImporter,
  needsRldProfileRepair,
  type RldImportJob,
  type RldImportReview,
  setMobileRldReviewOpen,
} from '@brivel/regulator';
import { Button, FloatingCard, Icon, LinkButton, Meter, Row, space, Spinner, Stack, Text } from '@brivel/ui';
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import type { OfImport } from './import-notice-flow';

interface FloatingProps {
  readonly mark: ReactNode;
  readonly title: string;
  readonly line: string;
  readonly action?: ReactNode;
  readonly passive?: boolean;
  readonly givesWay?: boolean;
  readonly children?: ReactNode;
}

function Floating({ mark, title, line, action, passive, givesWay, children }: FloatingProps) {
  return (
    <FloatingCard passive={passive} givesWay={givesWay}>
      <Row gap="md">
        {mark}
        <Stack gap="none" grow>
          <Text variant="strong">{title}</Text>
          <Text variant="caption" tone="muted" tabular>
            {line}
          </Text>
        </Stack>
        {action}
      </Row>
      {children}
    </FloatingCard>
  );
}

export function SyncNotice() {
  return (
    <Floating
      passive
      mark={<Spinner />}
      title="Syncing DAV2I inventory"
      line="You can keep using the app while products update."
    />
  );
}

export function ReviewNotice({ review: { rows } }: { readonly review: RldImportReview }) {
  const toRepair = rows.filter(needsRldProfileRepair).length;
  const toImport = rows.length - toRepair;
  const withRepairs = toImport > 0 ? 'RLD products need review' : 'RLD profiles need repair';
  return (
    <Floating
      givesWay
      mark={<Icon name="inbox" tone="primary" />}
      title={toRepair > 0 ? withRepairs : 'RLD products ready to import'}
      line={`${toImport} to import · ${toRepair} to repair`}
      action={<Button label="Review" variant="primary" onPress={() => setMobileRldReviewOpen(true)} />}
    />
  );
}

export function JobNotice({ flow, job }: OfImport & { readonly job: RldImportJob }) {
  const { phase, processed, succeeded, total } = job;
  if (isRldImportRunning(job)) {
    const progress = `${processed} of ${total} processed · ${succeeded} imported`;
    return (
      <Floating
        mark={<Spinner />}
        title="Importing RLD products"
        line={phase === 'refreshing' ? 'Refreshing product cards…' : progress}
      >
        <Meter aria-label="Import progress" value={processed} max={total} counts />
      </Floating>
    );
  }

  const failed = phase === 'error';
  return (
    <Floating
      givesWay={!failed}
      mark={failed ? <Icon name="warning" tone="danger" /> : <Icon name="success" tone="success" />}
      title={failed ? 'Import needs attention' : 'Import complete'}
      line={`${succeeded} of ${total} imported`}
      action={
        <Button
          label="Close"
          aria-label="Dismiss import notification"
          variant="secondary"
          onPress={() => mobileRldProductImporter.dismiss()}
        />
      }
    >
      {failed && <JobTrouble flow={flow} job={job} />}
    </Floating>
  );
}

function JobTrouble({ flow, job }: OfImport & { readonly job: RldImportJob }) {
  const showsFailures = useStore(flow, (state) => state.showsFailures);
  const hasFailures = job.failures.length > 0;
  return (
    <>
      <Text tone="danger">{job.message}</Text>
      <Row gap="lg" wrap>
        <Button
          label={job.succeeded === job.total ? 'Retry catalog refresh' : 'Retry remaining'}
          variant="primary"
          onPress={() => mobileRldProductImporter.retry()}
        />
        {hasFailures && (
          <LinkButton label={showsFailures ? 'Hide details' : 'View details'} onPress={flow.toggleFailures} />
        )}
      </Row>
      {hasFailures && showsFailures && (
        <ScrollView style={styles.failures} contentContainerStyle={styles.failureList}>
          {job.failures.map(({ inventoryId, productName, message }) => (
            <Text key={inventoryId} variant="caption">
              <Text bold>{productName}</Text>: {message}
            </Text>
          ))}
        </ScrollView>
      )}
    </>
  );
}

const styles = StyleSheet.create({ failures: { maxHeight: 130 }, failureList: { gap: space.xs } });

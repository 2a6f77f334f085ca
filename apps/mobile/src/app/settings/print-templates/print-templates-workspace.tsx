/*
 * Lays out the template workspace for the chosen kind of print: restore actions, an empty notice,
 * the capture panel, and either the open draft or the list of setup cards. It reads all it shows
 * from the flow's state and sends actions back to the flow. It also holds back navigation while a
 * draft has unsaved changes.
 */
import { Notice, Row, SectionCard, Segmented, SmallButton, Text } from '@brivel/ui';
import { useNavigation, usePreventRemove } from '@react-navigation/native';
import { PrintCapturePanel } from './capture/print-capture-panel';
import { EditorCard } from './editor/editor-card';
import { askToDiscard } from './questions';
import { SetupCard } from './setup-card';
import { isDraftChanged } from './template-workspace';
import type { TemplatesFlow, TemplatesState } from './templates-flow';

interface PrintTemplatesWorkspaceProps {
  readonly flow: TemplatesFlow;
  readonly state: TemplatesState;
  readonly storeId: number | null;
  readonly isManager: boolean;
  readonly onPrinters: () => void;
}

const KINDS = [
  { value: 'LABEL', label: 'Labels' },
  { value: 'RECEIPT', label: 'Receipts' },
] as const;

/**
 * `view` gathers the props that the editor and the setup cards share, so both receive the same
 * flow, state and manager flag.
 */
export function PrintTemplatesWorkspace({ storeId, onPrinters, ...view }: PrintTemplatesWorkspaceProps) {
  const { flow, state, isManager } = view;
  const { kind, busy, editor, cachedSetup } = state;
  const { run, isCurrent, refresh } = flow.workspace;
  // The state holds setups of both kinds, so the list is narrowed here.
  const setups = state.setups.filter((setup) => setup.kind === kind);
  // Compared with the setups of both kinds, not just the shown ones. A cached setup that the list
  // already has needs no separate offer, since its own card can restore it.
  const isOnlyCached = cachedSetup !== null && !state.setups.some(({ id }) => id === cachedSetup.id);

  const navigation = useNavigation();
  // An unchanged draft lets the user leave without a question. Otherwise the draft is cleared
  // first, as a changed one would be kept for its owner and come back at the next visit; then the
  // navigation that was held back is dispatched again.
  usePreventRemove(editor !== null && isDraftChanged(editor), async ({ data }) => {
    if (!(await askToDiscard())) return;
    flow.workspace.setEditor(null);
    navigation.dispatch(data.action);
  });

  // The kind can't be switched while a draft is open. The empty notice waits until loading is over
  // and gives way to the cached restore when a manager is offered it. The capture panel has the
  // kind as its key, so measures typed for labels don't carry over to receipts.
  return (
    <>
      <Text tone="muted">
        Originals are captured from verified working setups. New revisions do not change printing until tested and
        activated.
      </Text>
      <Row>
        <SmallButton variant="ghost" icon="printer" label="Printer setup and diagnostics" onPress={onPrinters} />
      </Row>
      <Segmented options={KINDS} value={kind} disabled={editor !== null} onChange={flow.chooseKind} />
      {state.isRestorePending && <Notice kind="warning" message="Restored on this device—sync pending" />}
      <Row wrap gap="md">
        {isManager && isOnlyCached && (
          <SmallButton
            variant="ghost"
            label="Restore cached original on this device"
            disabled={busy}
            onPress={() => void flow.restoreOnDevice(cachedSetup)}
          />
        )}
        {isManager && (
          <SmallButton
            variant="ghost"
            icon="sync"
            label="Sync pending restore"
            disabled={busy}
            onPress={() => void flow.syncRestore()}
          />
        )}
        <Text tone="muted" aria-live="polite">
          {busy ? 'Working…' : ''}
        </Text>
      </Row>
      {!busy && setups.length === 0 && !(isManager && isOnlyCached) && (
        <SectionCard title="Awaiting setup inventory">
          <Text>{`No protected ${kind === 'LABEL' ? 'label' : 'receipt'} setup is captured for this store. Existing printing continues. A verified capture is required before creating templates.`}</Text>
        </SectionCard>
      )}
      {isManager && !editor && (
        <PrintCapturePanel key={kind} {...{ kind, storeId, run, isCurrent, busy }} onCaptured={refresh} />
      )}
      {editor ? (
        <EditorCard {...view} draft={editor} />
      ) : (
        setups.map((setup) => <SetupCard key={setup.id} {...view} setup={setup} />)
      )}
    </>
  );
}

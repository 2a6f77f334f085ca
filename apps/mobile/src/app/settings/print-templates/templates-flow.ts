import { brivelApi } from '@brivel/api';
import { createLatest, createStore, getActiveCashierSession, tell, workspaceStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { nativeDocumentPicker } from '@brivel/device';
import {
  completeNativeTemplateSelection,
  downloadRevision,
  getNativeCachedPrintSetup,
  prepareNativeTemplateActivation,
  restoreNativeProtectedOriginal,
  syncNativeProtectedOriginal,
  type PrintSetup,
  type PrintTemplateKind,
  type PrintTemplateSummary,
  usesNativePrintTemplates,
} from '@brivel/printing';
import { askAboutTestPrint, askToDelete, askToDiscard, askToRestore } from './questions';
import { isDraftChanged, openTemplateWorkspace, type TemplateWorkspaceState } from './template-workspace';
import { getDraftLogoSlot, printTemplateTest } from './test-print';

const { printing } = brivelApi;

/** A person has seen exactly this revision on paper. */
export interface TemplateTestApproval {
  readonly setupId: string;
  readonly revisionId: string;
  readonly testId: string;
}

export interface TemplatesState extends TemplateWorkspaceState {
  readonly kind: PrintTemplateKind;
  readonly approval: TemplateTestApproval | null;
  /** What this device holds of the kind, for when the service can't be asked. */
  readonly cachedSetup: PrintSetup | null;
  readonly isRestorePending: boolean;
  /** This station, while its device prints the kind without a template, whatever the service calls active. */
  readonly plainStationId: number | null;
}

export const approvalCovers = (
  approval: TemplateTestApproval | null,
  setup: PrintSetup,
  template: PrintTemplateSummary,
) => approval?.setupId === setup.id && approval.revisionId === template.headRevisionId;

export function createTemplatesFlow(storeId: number | null, owner: string) {
  const workspace = openTemplateWorkspace(storeId, owner);
  const { run, refresh, isCurrent } = workspace;
  const store = createStore<TemplatesState>({
    ...workspace.getState(),
    kind: workspace.getState().editor?.snapshot.kind ?? 'LABEL',
    approval: null,
    cachedSetup: null,
    isRestorePending: false,
    plainStationId: null,
  });
  workspace.subscribe(store.setState);
  const cacheReads = createLatest();

  async function readCachedSetup(): Promise<void> {
    const isWanted = cacheReads.begin();
    const { kind } = store.getState();
    const stationId = workspaceStore.getState().selectedStationId ?? getActiveCashierSession().stationId;
    const [cached, usesTemplates] = await Promise.all([
      // A cache that can't be read only means that no restore is offered from it.
      getNativeCachedPrintSetup(kind).catch(() => null),
      // Unread, the switch leaves the status to the service.
      usesNativePrintTemplates(kind).catch(() => true),
    ]);
    if (!isWanted()) return;
    store.setState({
      cachedSetup: cached?.setup ?? null,
      isRestorePending: cached?.pendingSync ?? false,
      plainStationId: usesTemplates ? null : stationId,
    });
  }

  /** The device first, so that the service never calls a revision active that this station can't print. */
  async function select(
    setup: PrintSetup,
    revisionId: string,
    changeOnService: () => Promise<PrintSetup>,
  ): Promise<void> {
    await prepareNativeTemplateActivation(setup, revisionId);
    if (!isCurrent()) return;
    const changed = await changeOnService();
    if (!isCurrent()) return;
    await completeNativeTemplateSelection(changed);
    await readCachedSetup();
  }

  async function test(setup: PrintSetup, template: PrintTemplateSummary): Promise<void> {
    const session = getActiveCashierSession();
    const tested = await run(async () => {
      store.setState({ approval: null });
      const context = await downloadRevision(printing, setup, template.headRevisionId);
      if (isCurrent()) await printTemplateTest(context);
      return context.revision;
    });
    if (!tested || !isCurrent() || !(await askAboutTestPrint()) || getActiveCashierSession() !== session) return;

    await run(async () => {
      const { id: revisionId, profileHash } = tested;
      const record = await printing.acknowledgeTest(setup.id, {
        revisionId,
        profileHash,
        transportSucceeded: true,
        physicalOutputAccepted: true,
      });
      if (isCurrent()) store.setState({ approval: { setupId: setup.id, revisionId, testId: record.id } });
    });
  }

  async function activate(setup: PrintSetup, template: PrintTemplateSummary): Promise<void> {
    const { approval } = store.getState();
    if (getActiveCashierSession().stationId !== setup.stationId)
      throw new Error('Select this setup’s station before activating.');
    if (!approval || !approvalCovers(approval, setup, template))
      throw new Error('Print and approve this exact revision first.');
    const { revisionId, testId } = approval;
    await select(setup, revisionId, () =>
      printing.activate(setup.id, { revisionId, testId, expectedVersion: setup.version }),
    );
    store.setState({ approval: null });
    await refresh();
  }

  async function pickLogo(): Promise<void> {
    try {
      const picked = await nativeDocumentPicker.pickLogoImage();
      const { editor } = store.getState();
      if (!picked || !isCurrent() || !editor) return;
      const slot = await getDraftLogoSlot({
        setup: editor.setup,
        revision: { ...editor.revision, snapshot: editor.snapshot },
        assets: [],
      });
      await workspace.upload(picked.data, slot);
    } catch (error) {
      await tell('Logo upload', errorMessage(error, 'Could not select logo.'));
    }
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    workspace,
    start() {
      const stop = workspace.start();
      void readCachedSetup();
      return () => {
        stop();
        cacheReads.cancel();
      };
    },

    chooseKind(kind: PrintTemplateKind): void {
      if (store.getState().editor || kind === store.getState().kind) return;
      store.setState({ kind, cachedSetup: null, isRestorePending: false, plainStationId: null });
      void readCachedSetup();
    },

    test,
    activate: (setup: PrintSetup, template: PrintTemplateSummary) => run(() => activate(setup, template)),

    async restore(setup: PrintSetup): Promise<void> {
      if (!(await askToRestore())) return;
      await run(async () => {
        await select(setup, setup.baseRevisionId, () => printing.restore(setup.id, { expectedVersion: setup.version }));
        await refresh();
      });
    },

    restoreOnDevice: (setup: PrintSetup) =>
      run(async () => {
        await restoreNativeProtectedOriginal(store.getState().kind, setup.id);
        await readCachedSetup();
      }),

    syncRestore: () =>
      run(async () => {
        await syncNativeProtectedOriginal(store.getState().kind);
        await readCachedSetup();
        await refresh();
      }),

    async remove(setup: PrintSetup, template: PrintTemplateSummary): Promise<void> {
      if (await askToDelete()) await workspace.remove(setup, template);
    },

    pickLogo,

    async closeDraft(): Promise<void> {
      const { editor } = store.getState();
      if (!editor || !isDraftChanged(editor) || (await askToDiscard())) workspace.setEditor(null);
    },
  };
}

export type TemplatesFlow = ReturnType<typeof createTemplatesFlow>;

import { brivelApi } from '@brivel/api';
import { createExclusive, createStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import {
  validatePrintSnapshot,
  type PrintAsset,
  type PrintBox,
  type PrintRevision,
  type PrintSetup,
  type PrintSnapshot,
  type PrintTemplateSummary,
} from '@brivel/printing';
import { saveTemplate } from './template-saves';

const { printing } = brivelApi;

export interface TemplateEditorDraft {
  readonly setup: PrintSetup;
  /** None for a new template and for a copy. */
  readonly template?: PrintTemplateSummary;
  /** As it was loaded. */
  readonly revision: PrintRevision;
  readonly name: string;
  /** Replaced at every edit, never changed in place. */
  readonly snapshot: PrintSnapshot;
}

export interface TemplateWorkspaceState {
  /** Of both kinds. */
  readonly setups: readonly PrintSetup[];
  readonly editor: TemplateEditorDraft | null;
  /** The draft's logo, as a data address. */
  readonly assetPreview: string | null;
  readonly busy: boolean;
  readonly error: string | null;
}

export const isDraftChanged = ({ name, template, snapshot, revision }: TemplateEditorDraft): boolean =>
  name !== template?.name || JSON.stringify(snapshot) !== JSON.stringify(revision.snapshot);

const previewOf = ({ pngBase64 }: PrintAsset) => `data:image/png;base64,${pngBase64}`;

/** In the top left corner, a third as wide as the paper at most. */
function defaultLogoBox(asset: PrintAsset, { profile }: PrintSnapshot): PrintBox {
  const width = Math.min(asset.width, Math.floor(profile.widthDots / 3));
  return { x: 0, y: 0, width, height: Math.max(1, Math.round((asset.height * width) / asset.width)) };
}

/** A store's setups and one open draft, for one person at one register. */
export function createTemplateWorkspace(storeId: number | null) {
  const store = createStore<TemplateWorkspaceState>({
    setups: [],
    editor: null,
    assetPreview: null,
    busy: true,
    error: null,
  });
  const guard = createExclusive();
  let isShown = false;
  const isCurrent = () => isShown;

  function update(change: Partial<TemplateWorkspaceState>): void {
    if (isShown) store.setState(change);
  }

  /** One task at a time; a second one is dropped. Answers what the task does, and nothing when it failed or didn't run. */
  async function run<Result>(
    task: () => Promise<Result>,
    fallback = 'Printing request failed.',
  ): Promise<Result | undefined> {
    const release = isShown && guard.take();
    if (!release) return undefined;
    update({ busy: true, error: null });
    try {
      return await task();
    } catch (error) {
      update({ error: errorMessage(error, fallback) });
      return undefined;
    } finally {
      release();
      update({ busy: false });
    }
  }

  async function refresh(): Promise<void> {
    if (isShown) update({ setups: storeId ? await printing.listSetups(storeId) : [] });
  }

  async function openDraft(setup: PrintSetup, revisionId: string, name: string, template?: PrintTemplateSummary) {
    update({ assetPreview: null });
    const revision = await printing.getRevision(setup.id, revisionId);
    const { snapshot } = revision;
    update({ editor: { setup, template, revision, name, snapshot } });
    if (isShown && snapshot.logo) update({ assetPreview: previewOf(await printing.getAsset(snapshot.logo.assetId)) });
  }

  async function save(): Promise<void> {
    const { editor } = store.getState();
    if (!editor) return;
    const { setup, template, snapshot } = editor;
    const name = editor.name.trim();
    if (template?.protectedBase) throw new Error('Duplicate the protected original before editing.');
    if (!name) throw new Error('Enter a template name.');
    validatePrintSnapshot(snapshot);
    await saveTemplate(setup, template?.id, { name, snapshot, expectedVersion: template?.version });
    // Also while no screen shows it: the draft would come back as an unsaved one.
    store.setState({ editor: null });
    await refresh();
  }

  async function upload(image: string, slot?: PrintBox | null): Promise<void> {
    const before = store.getState().editor;
    if (!before || !storeId || before.template?.protectedBase) return;
    const asset = await printing.uploadAsset(storeId, { base64: image });
    const { editor } = store.getState();
    if (!editor) return;
    const { x, y, width, height } = slot ?? defaultLogoBox(asset, editor.snapshot);
    const logo = { assetId: asset.id, x, y, width, height };
    update({
      assetPreview: previewOf(asset),
      editor: { ...editor, snapshot: { ...editor.snapshot, renderer: 'structured-v1', logo } },
    });
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    start() {
      isShown = true;
      void run(refresh, 'Could not load templates.');
      return () => {
        isShown = false;
      };
    },
    isCurrent,
    run,
    refresh,
    setEditor: (editor: TemplateEditorDraft | null) => update({ editor }),
    open: (setup: PrintSetup, template: PrintTemplateSummary, asCopy = false) =>
      run(() =>
        asCopy
          ? openDraft(setup, template.headRevisionId, `${template.name} copy`)
          : openDraft(setup, template.headRevisionId, template.name, template),
      ),
    createNew: (setup: PrintSetup) =>
      run(() => openDraft(setup, setup.baseRevisionId, `New ${setup.kind === 'LABEL' ? 'label' : 'receipt'} template`)),
    save: () => run(save),
    /** `slot`: the locked place of a branded label's logo. */
    upload: (image: string, slot?: PrintBox | null) => run(() => upload(image, slot)),
    /** No caller in the app: the screen readies the device first. */
    restore: (setup: PrintSetup) =>
      run(async () => {
        await printing.restore(setup.id, { expectedVersion: setup.version });
        await refresh();
      }),
    remove: (setup: PrintSetup, template: PrintTemplateSummary) =>
      run(async () => {
        await printing.deleteTemplate(setup.id, template.id, template.version);
        await refresh();
      }),
  };
}

export type TemplateWorkspace = ReturnType<typeof createTemplateWorkspace>;

// In memory only.
const workspaces = new Map<string, TemplateWorkspace>();

/**
 * The workspace that `owner`, one person at one register, has left with an unsaved draft, or a new one: a reconnect
 * closes every screen behind the tabs. A save that is still under way goes on in it, so that nobody starts a second one.
 */
export function openTemplateWorkspace(storeId: number | null, owner: string): TemplateWorkspace {
  const left = workspaces.get(owner);
  const draft = left?.getState().editor;
  if (left && draft && isDraftChanged(draft)) return left;
  const opened = createTemplateWorkspace(storeId);
  workspaces.set(owner, opened);
  return opened;
}

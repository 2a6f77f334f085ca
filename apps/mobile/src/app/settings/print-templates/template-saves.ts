import { brivelApi, createRequestKeeper, type PrintTemplateRequest } from '@brivel/api';
import type { PrintSetup, PrintTemplateSummary } from '@brivel/printing';

const { printing } = brivelApi;

interface TemplateSave {
  readonly storeId: number;
  readonly setupId: string;
  /** None for a new template. */
  readonly templateId: string | undefined;
  readonly content: PrintTemplateRequest;
}

const headsOf = (templates: readonly PrintTemplateSummary[]) => templates.map(({ headRevisionId }) => headRevisionId);

const saves = createRequestKeeper<TemplateSave, readonly string[]>({
  name: 'print template',
  thing: 'the template',
  keptIn: 'memory',
  /** The head revisions that hold it. A template of the same name may be another manager's. */
  async look({ storeId, setupId, templateId, content: { name, snapshot } }) {
    const setup = (await printing.listSetups(storeId)).find(({ id }) => id === setupId);
    const namesakes = setup?.templates.filter((each) => each.name === name && each.id === (templateId ?? each.id));
    const heads = headsOf(namesakes ?? []);
    const revisions = await Promise.all(heads.map((head) => printing.getRevision(setupId, head)));
    return heads.filter((_, index) => JSON.stringify(revisions[index]?.snapshot) === JSON.stringify(snapshot));
  },
  isDone: (_asked, before, now) => now.some((head) => !before.includes(head)),
});

/** `setup` as it was when the draft was opened: what it lacks has been saved since. */
export async function saveTemplate(
  { id: setupId, storeId, templates }: PrintSetup,
  templateId: string | undefined,
  content: PrintTemplateRequest,
): Promise<void> {
  await saves.send({ storeId, setupId, templateId, content }, headsOf(templates), (key) =>
    templateId
      ? printing.saveRevision(setupId, templateId, content, key)
      : printing.createTemplate(setupId, content, key),
  );
}

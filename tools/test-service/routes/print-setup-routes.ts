/*
 * Keeps print setups in memory, each with its templates, their revisions and the test prints that
 * were accepted. A setup begins with a capture, which stores a protected original. Saving a
 * template adds a revision but leaves the active one alone; that changes only by activating a
 * revision whose test was acknowledged, or by restoring the original. Setups and templates carry
 * separate versions, and a caller must send the current one to change either. Uploaded logos are
 * kept beside the setups, under the hash of their content.
 */
import { createHash, randomUUID } from 'node:crypto';
import type { PrintAsset, PrintSetup, PrintTemplateSummary } from '@brivel/api';
import { asRecord, isRecord, textOf, trimmedText } from '@brivel/core/values';
import { route } from '@brivel/demo';
import type { StaffRequest, StaffRoute } from '../demo-bridge';
import { monochromeOf } from '../monochrome';
import { CONFLICT, Refusal } from '../refusal';

/**
 * Lifts `readonly` from the fields themselves, not from what they hold, so a setup's template list
 * can be replaced but its entries keep the types they had.
 */
type Mutable<Fields> = { -readonly [Name in keyof Fields]: Fields[Name] };

/**
 * Revisions are added and never changed or removed here. Those of a deleted template can still be
 * fetched by id.
 */
interface Revision {
  readonly id: string;
  readonly templateId: string;
  readonly checksum: string;
  /**
   * Covers only the snapshot's `profile`, while `checksum` covers the whole snapshot. Two
   * revisions that differ only in layout share this hash.
   */
  readonly profileHash: string;
  readonly snapshotJson: string;
  readonly snapshot: unknown;
}

interface KeptSetup {
  readonly setup: Mutable<Omit<PrintSetup, 'templatesEnabled'>>;
  readonly revisions: Map<string, Revision>;
  /** By a test's id, the revision that it accepted. */
  readonly tests: Map<string, string>;
}

export interface PrintSetups {
  readonly setups: Map<string, KeptSetup>;
  readonly assets: Map<string, PrintAsset>;
}

const sha256 = (content: string | Uint8Array) => createHash('sha256').update(content).digest('hex');

/**
 * Only `undefined` counts as missing, which is what `Map.get` and `find` give when nothing
 * matches.
 */
function found<Thing>(thing: Thing | undefined, name: string): Thing {
  if (thing === undefined) throw new Error(`There is no such ${name}.`);
  return thing;
}

const keptSetup = ({ business }: StaffRequest, id: string) => found(business.printSetups.setups.get(id), 'print setup');
const templateOf = ({ setup }: KeptSetup, id: string) =>
  found(
    setup.templates.find((template) => template.id === id),
    'template',
  );

/** Templates are on for a setup while its station has chosen them. */
function shown({ business }: StaffRequest, { setup }: KeptSetup): PrintSetup {
  return { ...setup, templatesEnabled: business.printPreferences.get(setup.stationId)?.enabled ?? false };
}

/**
 * `expected` may be a number from a body or text from a query, hence the conversion. Versions
 * start at 1, so leaving it out fails too: `null` becomes 0, and `undefined` becomes NaN, which
 * equals nothing.
 */
function expectVersion({ version }: { readonly version: number }, expected: unknown): void {
  if (Number(expected) !== version)
    throw new Refusal(409, 'This was changed elsewhere. Refresh and try again.', CONFLICT);
}

function expectAccepted({ body }: StaffRequest, revision: Revision): void {
  if (
    body.transportSucceeded !== true ||
    body.physicalOutputAccepted !== true ||
    body.profileHash !== revision.profileHash
  ) {
    throw new Error('The test print of this printer profile was not accepted.');
  }
}

function newRevision(templateId: string, snapshot: unknown): Revision {
  if (!isRecord(snapshot)) throw new Error('A revision needs a snapshot.');
  // The checksum is taken from this exact text, so the same fields in another order give another
  // checksum.
  const snapshotJson = JSON.stringify(snapshot);
  const profileHash = sha256(JSON.stringify(asRecord(snapshot.profile)));
  return { id: randomUUID(), templateId, checksum: sha256(snapshotJson), profileHash, snapshotJson, snapshot };
}

function capture(request: StaffRequest): PrintSetup {
  const { body, business, storeId } = request;
  // The id comes from the caller's key, so repeating a capture with the same key leads to the same
  // setup.
  const id = sha256(textOf(body.requestKey)).slice(0, 16);
  const revision = newRevision(randomUUID(), body.snapshot);
  expectAccepted(request, revision);
  if (body.sourceFingerprint !== revision.checksum) throw new Error('The fingerprint is not that of the snapshot.');
  const earlier = business.printSetups.setups.get(id);
  // A repeat with the same snapshot falls through and answers with the setup as it now stands,
  // including later templates and versions. Only a different snapshot under the same key is a
  // conflict.
  if (earlier && earlier.setup.sourceFingerprint !== revision.checksum) {
    throw new Refusal(409, 'This station already has a protected original.', CONFLICT);
  }

  // On a repeat, the revision made above is dropped and the earlier setup's own ids stay in use.
  const kept = earlier ?? {
    setup: {
      id,
      storeId,
      stationId: Number(body.stationId),
      kind: textOf(body.kind),
      enrolled: false,
      activeRevisionId: revision.id,
      baseRevisionId: revision.id,
      version: 1,
      sourceFingerprint: revision.checksum,
      templates: [
        { id: revision.templateId, name: 'Original', protectedBase: true, headRevisionId: revision.id, version: 1 },
      ],
    },
    revisions: new Map([[revision.id, revision]]),
    tests: new Map(),
  };
  business.printSetups.setups.set(id, kept);
  return shown(request, kept);
}

/**
 * Shared by saving over a template and deleting one, so that neither can touch the original or act
 * on an outdated version.
 */
function editableTemplate(kept: KeptSetup, id: string, expectedVersion: unknown): PrintTemplateSummary {
  const template = templateOf(kept, id);
  if (template.protectedBase) throw new Error('The protected original stays as it is.');
  expectVersion(template, expectedVersion);
  return template;
}

/**
 * Without `templateId` this creates a template at version 1. With it, the template keeps its id,
 * gets a new head revision and moves up one version.
 */
function saveTemplate(request: StaffRequest, setupId: string, templateId?: string): PrintTemplateSummary {
  const kept = keptSetup(request, setupId);
  const { name, snapshot, expectedVersion } = request.body;
  const earlier = templateId ? editableTemplate(kept, templateId, expectedVersion) : undefined;
  const revision = newRevision(earlier?.id ?? randomUUID(), snapshot);
  const saved = {
    id: revision.templateId,
    name: trimmedText(name),
    protectedBase: false,
    headRevisionId: revision.id,
    version: (earlier?.version ?? 0) + 1,
  };
  const { templates } = kept.setup;
  kept.revisions.set(revision.id, revision);
  // The list is rebuilt with `saved` in the same position, since `earlier` is the very object
  // found in it.
  kept.setup.templates = earlier
    ? templates.map((template) => (template === earlier ? saved : template))
    : [...templates, saved];
  return saved;
}

function deleteTemplate(request: StaffRequest, setupId: string, templateId: string): null {
  const kept = keptSetup(request, setupId);
  const template = editableTemplate(kept, templateId, request.query.get('expectedVersion'));
  // The check goes by the active revision's template, not by the template's head. If revision A is
  // active and B was saved over it since, the template still can't be deleted.
  if (kept.revisions.get(kept.setup.activeRevisionId)?.templateId === template.id)
    throw new Error('Replace the active template first.');
  kept.setup.templates = kept.setup.templates.filter((other) => other !== template);
  return null;
}

function acknowledgeTest(request: StaffRequest, setupId: string) {
  const { revisions, tests } = keptSetup(request, setupId);
  const revision = found(revisions.get(textOf(request.body.revisionId)), 'revision');
  expectAccepted(request, revision);
  const id = randomUUID();
  // The acceptance holds for this one revision. A later save makes a new revision, which needs a
  // test of its own.
  tests.set(id, revision.id);
  return { id };
}

/**
 * The version is checked before anything is written, and goes up even if the same revision is
 * selected again.
 */
function select(request: StaffRequest, kept: KeptSetup, activeRevisionId: string): PrintSetup {
  expectVersion(kept.setup, request.body.expectedVersion);
  Object.assign(kept.setup, { activeRevisionId, enrolled: true, version: kept.setup.version + 1 });
  return shown(request, kept);
}

function activate(request: StaffRequest, setupId: string): PrintSetup {
  const kept = keptSetup(request, setupId);
  const revisionId = textOf(request.body.revisionId);
  // An unknown test gives `undefined` and fails here. A match also proves that the revision
  // belongs to this setup, because tests are stored only for revisions found in it.
  if (kept.tests.get(textOf(request.body.testId)) !== revisionId)
    throw new Error('This revision has no accepted test.');
  return select(request, kept, revisionId);
}

function uploadAsset({ body, business }: StaffRequest): PrintAsset {
  // Accepts a data URL or bare base64: "data:image/png;base64," is cut off up to its comma, and
  // text without such a prefix stays whole.
  const png = Buffer.from(textOf(body.base64).replace(/^data:[^,]*,/, ''), 'base64');
  const { width, height, bytes } = monochromeOf(png);
  // The id is the hash of the PNG, so uploading the same image twice leaves one asset.
  const asset = {
    id: sha256(png),
    width,
    height,
    converter: 'mono-threshold-v1',
    monoHex: bytes.toString('hex'),
    monoSha256: sha256(bytes),
    pngBase64: png.toString('base64'),
    pngSha256: sha256(png),
  };
  business.printSetups.assets.set(asset.id, asset);
  return asset;
}

/**
 * Setup ids are hexadecimal text, so the pattern takes anything up to the next slash. Its group is
 * the first argument after the request in the handlers below.
 */
const SETUP = 'printing/setups/([^/]+)';

/** Print templates. The demo has none. */
export const printSetupRoutes: readonly StaffRoute[] = [
  route('GET', 'printing/setups', (request) =>
    [...request.business.printSetups.setups.values()]
      .filter(({ setup }) => setup.storeId === request.storeId)
      .map((kept) => shown(request, kept)),
  ),
  route('POST', 'printing/capture', capture),
  route('GET', `${SETUP}/resolve`, (request, id) => {
    const kept = keptSetup(request, id);
    return { setup: shown(request, kept), revision: kept.revisions.get(kept.setup.activeRevisionId) };
  }),
  route('GET', `${SETUP}/revisions/([^/]+)`, (request, id, revisionId) =>
    found(keptSetup(request, id).revisions.get(revisionId), 'revision'),
  ),
  route('POST', `${SETUP}/templates`, (request, id) => saveTemplate(request, id)),
  route('POST', `${SETUP}/templates/([^/]+)/revisions`, saveTemplate),
  route('DELETE', `${SETUP}/templates/([^/]+)`, deleteTemplate),
  route('POST', `${SETUP}/tests`, acknowledgeTest),
  route('POST', `${SETUP}/activate`, activate),
  route('POST', `${SETUP}/restore`, (request, id) => {
    const kept = keptSetup(request, id);
    // The original needs no test here, as `capture` took it only with an accepted one.
    return select(request, kept, kept.setup.baseRevisionId);
  }),
  route('POST', 'printing/assets', uploadAsset),
  route('GET', 'printing/assets/([^/]+)', ({ business }, id) => found(business.printSetups.assets.get(id), 'logo')),
];

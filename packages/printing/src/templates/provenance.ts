import type { PrintTemplateContext, PrintTemplateProvenance } from './template.types';

export function printTemplateProvenance({ setup, revision, assets }: PrintTemplateContext): PrintTemplateProvenance {
  return {
    setupId: setup.id,
    revisionId: revision.id,
    checksum: revision.checksum,
    renderer: revision.snapshot.renderer,
    assetHashes: assets.map(({ pngSha256 }) => pngSha256),
  };
}

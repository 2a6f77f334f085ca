import { trimmedText } from '@brivel/core/values';
import type { ProductDetail } from '@brivel/records';
import { Badge, Row } from '@brivel/ui';

export function tagNames(product: ProductDetail | undefined): string[] {
  return (product?.controlledTags ?? [])
    .map((tag) => trimmedText(tag.displayName) || trimmedText(tag.code))
    .filter(Boolean);
}

export function ProductTags({ product }: { readonly product: ProductDetail }) {
  const names = [...new Set(tagNames(product))];
  if (names.length === 0) return null;
  return (
    <Row wrap gap="xs">
      {names.map((name) => (
        <Badge key={name} label={name} />
      ))}
    </Row>
  );
}

import { readReviewedRestaurantMenuMetadata } from '@brivel/catalog';
import type { ProductDetail } from '@brivel/records';
import { Notice, Text } from '@brivel/ui';

export function ReviewedMenuFacts({ product }: { readonly product: ProductDetail }) {
  const reviewed = readReviewedRestaurantMenuMetadata(product.reviewedMenuMetadata);
  if (!reviewed) return null;
  const { allergens, dietaryTags, reviewedAt } = reviewed;
  const day = new Date(reviewedAt).toLocaleDateString();
  return (
    <Notice
      title="Restaurant-reviewed menu information"
      message={`Listed allergens: ${allergens.join(', ') || 'No allergens listed'}`}
    >
      {dietaryTags.length > 0 && <Text>{`Dietary tags: ${dietaryTags.join(', ')}`}</Text>}
      <Text variant="caption" tone="muted">
        {`Reviewed ${day}. Confirm allergy requests with the kitchen; cross-contact information may vary.`}
      </Text>
    </Notice>
  );
}

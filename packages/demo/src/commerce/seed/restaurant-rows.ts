export const RESTAURANT_CATEGORY_NAMES: readonly string[] = ['Mexican Favorites', 'Sides', 'Drinks'];

export interface DishRow {
  readonly name: string;
  readonly description: string;
  readonly categoryId: number;
  readonly price: number;
  /** Can be ordered regular or extra spicy. */
  readonly prepared?: boolean;
}

export const DISH_ROWS: readonly DishRow[] = [
  {
    name: 'Street Tacos',
    description: 'Three corn tortillas with grilled steak, onion and cilantro.',
    categoryId: 1,
    price: 9.5,
    prepared: true,
  },
  {
    name: 'Green Chile Burrito',
    description: 'Slow-cooked pork, rice and beans under green chile.',
    categoryId: 1,
    price: 11.5,
    prepared: true,
  },
  {
    name: 'Quesadilla',
    description: 'Melted cheese in a toasted flour tortilla.',
    categoryId: 1,
    price: 8,
    prepared: true,
  },
  { name: 'Chips and Guacamole', description: 'Warm chips with fresh guacamole.', categoryId: 2, price: 6.5 },
  { name: 'Horchata', description: 'A cold rice drink with cinnamon.', categoryId: 3, price: 3.5 },
];

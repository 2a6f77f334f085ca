/*
 * Supplies the restaurant's category names and five dishes, which the plain catalog seeding turns
 * into products. Dish ids come from the row order and category ids from the order of the names, so
 * moving either changes what refers to them.
 */
import type { ProductRow } from './products';

export const RESTAURANT_CATEGORY_NAMES: readonly string[] = ['Mexican Favorites', 'Sides', 'Drinks'];

/**
 * Shared by three dishes. The first option is the one selected by default.
 */
const PREPARATION = { name: 'Preparation', options: ['Regular', 'Extra spicy'] };

export const DISH_ROWS: readonly ProductRow[] = [
  {
    name: 'Street Tacos',
    description: 'Three corn tortillas with grilled steak, onion and cilantro.',
    categoryId: 1,
    price: 9.5,
    choice: PREPARATION,
  },
  {
    name: 'Green Chile Burrito',
    description: 'Slow-cooked pork, rice and beans under green chile.',
    categoryId: 1,
    price: 11.5,
    choice: PREPARATION,
  },
  {
    name: 'Quesadilla',
    description: 'Melted cheese in a toasted flour tortilla.',
    categoryId: 1,
    price: 8,
    choice: PREPARATION,
  },
  { name: 'Chips and Guacamole', description: 'Warm chips with fresh guacamole.', categoryId: 2, price: 6.5 },
  { name: 'Horchata', description: 'A cold rice drink with cinnamon.', categoryId: 3, price: 3.5 },
];

/*
 * Reports sales per product and per category. `productsReport` gathers the lines of all given
 * orders, builds a row for each product and ranks the rows by quantity sold; category totals and
 * the inventory view are derived from those rows. Cost and margin are the dashboard's fixed
 * shares, not known costs.
 */
import { numberOr } from '@brivel/core/values';
import { sumOf } from '@brivel/sale-rules';
import {
  demoMoney,
  type DemoOrder,
  type DemoOrderLine,
  type DemoProduct,
  type LocalDemoState,
} from '../commerce/state';
import { COST_SHARE, DATA_NOTES, MARGIN_PERCENT, MARGIN_SHARE } from './dashboard-report';

/**
 * Stands in when a product has no quantity of either kind. A quantity of 0 is kept as 0.
 */
const UNCOUNTED_STOCK = 100;

function productRow(state: LocalDemoState, product: DemoProduct, soldLines: readonly DemoOrderLine[]) {
  const lines = soldLines.filter((line) => Number(line.productId) === product.id);
  const price = numberOr(product.price, 0);
  // Uses the price on the order line, so a later change to the product's price doesn't alter past
  // sales. Three at 4.50 make 13.50, with 4.32 cost and 9.18 margin.
  const grossSales = demoMoney(sumOf(lines, (line) => line.quantity * line.basePrice));
  return {
    id: String(product.id),
    name: product.name,
    category: state.categories.find(({ id }) => id === product.categoryId)?.name,
    basePrice: price,
    quantitySold: sumOf(lines, (line) => line.quantity),
    grossSales,
    netSales: grossSales,
    unitCost: demoMoney(price * COST_SHARE),
    estimatedCost: demoMoney(grossSales * COST_SHARE),
    grossMargin: demoMoney(grossSales * MARGIN_SHARE),
    marginPercent: MARGIN_PERCENT,
    marginAvailable: true,
    previousQuantitySold: 0,
    previousNetSales: 0,
    quantityOnHand: numberOr(product.quantity ?? product.productCannabisModel?.remainingQuantity ?? UNCOUNTED_STOCK, 0),
    stockStatus: 'IN_STOCK',
  };
}

/** Every product is listed, sold or not. */
export function productsReport(state: LocalDemoState, orders: readonly DemoOrder[]) {
  const lines = orders.flatMap((order) => order.orderDetailsModelList);
  const bestSellers = state.products
    .map((product) => productRow(state, product, lines))
    .sort((a, b) => b.quantitySold - a.quantitySold);
  const categoryMix = state.categories.map(({ id, name }) => {
    // Rows carry the category's name and not its id, so names are what is compared. A product
    // whose category isn't found counts in no category.
    const rows = bestSellers.filter(({ category }) => category === name);
    const amount = demoMoney(sumOf(rows, (row) => row.netSales));
    return { id: String(id), label: name, amount, count: sumOf(rows, (row) => row.quantitySold) };
  });
  // The low sellers are reversed on a copy, since `reverse` works in place and would turn the best
  // sellers round too.
  return {
    bestSellers,
    lowSellers: [...bestSellers].reverse(),
    decliningProducts: [],
    lowStock: [],
    categoryMix,
    dataNotes: DATA_NOTES,
  };
}

export function inventoryHealth(state: LocalDemoState, orders: readonly DemoOrder[]) {
  const fastMoving = productsReport(state, orders).bestSellers.map((row) => {
    const { id, name, category, quantityOnHand, quantitySold, netSales, stockStatus } = row;
    return { productId: id, name, category, quantityOnHand, quantitySold, netSales, daysOfSupply: 30, stockStatus };
  });
  return { lowStock: [], outOfStock: [], deadStock: [], fastMoving, dataNotes: DATA_NOTES };
}

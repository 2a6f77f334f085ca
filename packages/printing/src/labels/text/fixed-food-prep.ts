import {
  FOOD_PREP_DAY_CODES,
  formatFoodPrepDate,
  formatFoodPrepMoment,
  formatFoodPrepTime,
  resolveFoodPrepDayCode,
} from '../jobs/food-prep';
import type { FoodPrepLabelContent, LabelJob } from '../label.types';
import { FOUR_INCHES, fourInchStockWidthDots } from '../stock/label-stock';
import { boxField, END_OF_LABEL, fixedHeader, textField, type FieldBlock } from '../zpl/fields';
import { labelTextScale, scaledFont } from '../zpl/text-size';
import { FOOD_PREP_TITLE } from './text-rows';

export function createRestaurantFoodPrepZPLData({ labelSize, content }: LabelJob<FoodPrepLabelContent>): string {
  return labelSize === '2x1' ? compactForm(content) : titledForm(content, fourInchStockWidthDots(labelSize));
}

interface DayRow {
  readonly x: number;
  readonly y: number;
  readonly font: number;
  readonly box: (x: number, isLong: boolean) => string;
  readonly advance: (isLong: boolean) => number;
}

/** All seven codes, with a box around the use-by day. */
export function dayCodeFields(content: FoodPrepLabelContent, row: DayRow): string {
  const useByDay = resolveFoodPrepDayCode(content);
  let fields = '';
  let { x } = row;
  for (const code of FOOD_PREP_DAY_CODES) {
    if (code === useByDay) fields += row.box(x, code.length > 1);
    fields += textField(x, row.y, row.font, code);
    x += row.advance(code.length > 1);
  }
  return fields;
}

function compactForm(content: FoodPrepLabelContent): string {
  const scale = Math.min(labelTextScale(content.labelTextSize), 1.2);
  const [caption, value] = [scaledFont(16, scale, 14, 20), scaledFont(22, scale, 18, 27)];
  const block = { width: 332 };
  return [
    fixedHeader(400, 203),
    textField(10, 10, caption, 'Item:'),
    textField(58, 8, value, content.itemName, block),
    textField(10, 40, caption, 'Emp:'),
    textField(58, 38, value, content.employeeName, block),
    textField(10, 70, caption, 'Prep:'),
    textField(68, 70, caption, formatFoodPrepMoment(content.preparedAt)),
    textField(10, 92, caption, 'Use By:'),
    textField(82, 92, caption, formatFoodPrepMoment(content.useByAt)),
    textField(10, 116, 15, 'Days:'),
    dayCodeFields(content, {
      x: 64,
      y: 116,
      font: 15,
      box: (x, isLong) => boxField(x - 3, 111, isLong ? 32 : 24, 24, 2),
      advance: (isLong) => (isLong ? 40 : 32),
    }),
    END_OF_LABEL,
  ].join('');
}

const MARGIN = 16;

const fourInchMeasures = (scale: number) => ({
  title: scaledFont(36, scale, 28, 54),
  caption: scaledFont(22, scale, 18, 34),
  value: scaledFont(30, scale, 22, 47),
  date: scaledFont(26, scale, 20, 40),
  day: scaledFont(22, Math.min(scale, 1.1), 18, 26),
  top: 42,
  columns: { value: 98, prepared: 178, useBy: 150 },
});

const threeInchMeasures = (scale: number) => ({
  title: scaledFont(34, scale, 28, 48),
  caption: scaledFont(21, scale, 18, 30),
  value: scaledFont(28, scale, 22, 42),
  date: scaledFont(25, scale, 20, 36),
  day: scaledFont(21, Math.min(scale, 1.1), 18, 24),
  top: 34,
  columns: { value: 90, prepared: 166, useBy: 142 },
});

function titledForm(content: FoodPrepLabelContent, fourInchWidth: number | undefined): string {
  const scale = labelTextScale(content.labelTextSize);
  const { title, caption, value, date, day, top, columns } = (fourInchWidth ? fourInchMeasures : threeInchMeasures)(
    scale,
  );
  const width = fourInchWidth ?? 406;
  const inner = width - 2 * MARGIN;
  let zpl = fixedHeader(width, fourInchWidth ? FOUR_INCHES : 609);
  zpl += textField(MARGIN, top, title, FOOD_PREP_TITLE, { width: inner });
  let y = top + title + 18;

  function addName(label: string, text: string, lines: number): void {
    const block: FieldBlock = { width: inner - columns.value, lines, spacing: 2 };
    zpl += textField(MARGIN, y + 4, caption, label) + textField(MARGIN + columns.value, y, value, text, block);
    y += lines * (value + 8) + 10;
  }

  function addMoment(label: string, text: string, column: number, below = 0): void {
    zpl += textField(MARGIN, y + 3, caption, label) + textField(MARGIN + column, y, date, text);
    y += date + 12 + below;
  }

  addName('Item:', content.itemName, 2);
  addName('Emp:', content.employeeName, 1);
  addMoment('Prepared Date:', formatFoodPrepDate(content.preparedAt), columns.prepared);
  addMoment('Prepared Time:', formatFoodPrepTime(content.preparedAt), columns.prepared, 8);
  addMoment('Use By Date:', formatFoodPrepDate(content.useByAt), columns.useBy);
  addMoment('Use By Time:', formatFoodPrepTime(content.useByAt), columns.useBy, 12);

  const cell = (isLong: boolean) => day + (isLong ? 18 : 8);
  const days = dayCodeFields(content, {
    x: MARGIN + scaledFont(64, Math.min(scale, 1.1), 58, 74),
    y,
    font: day,
    box: (x, isLong) => boxField(x - 6, y - 8, cell(isLong), day + 16, 3),
    advance: (isLong) => cell(isLong) + 6,
  });
  return zpl + textField(MARGIN, y + 3, caption, 'Days:') + days + END_OF_LABEL;
}

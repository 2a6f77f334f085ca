export * from './label-size';
export * from './label-stock-profile';
export * from './stored-printers';

// Orders for previews and test prints, before a store has sold anything. Every call gives a fresh record.
import type { AdminOrderLine, AdminOrderPayload } from './admin-order';

const sampleTime = (hour: number, minute: number) => Date.UTC(2026, 3, 22, hour, minute);

function sampleLine(line: AdminOrderLine): AdminOrderLine {
  return { orderDetailsVariantModels: [], orderDetailsAddOnModelList: [], ...line };
}

function cannabisSale(line: AdminOrderLine): AdminOrderPayload {
  return {
    id: 9001,
    orderNumber: 'C-9001',
    paid: true,
    exciseTax: 15,
    tips: 0,
    discount: 0,
    orderTypeModel: { type: 'In Store' },
    orderDate: sampleTime(15, 18),
    customer: { firstName: 'Robin', lastName: 'Sample', loyaltyPoints: 12 },
    cashierModel: { id: 55, firstName: 'Casey', lastName: 'Example' },
    orderDetailsModelList: [
      sampleLine({
        productName: 'Mesa Flower 1g',
        basePrice: 25,
        productCannabisModel: { barcodeId: '1000200030004000' },
        productModel: { medicalPrice: 27, categoryId: 1 },
        ...line,
      }),
    ],
  };
}

export function exampleCannabisOrderForPreview(): AdminOrderPayload {
  return {
    ...cannabisSale({ quantity: 4 }),
    totalAmount: 123,
    tax: 8,
    orderMessage: '',
    orderPaymentModelList: [{ paymentType: 'Cash', amount: 123, cashTendered: 125, change: 2 }],
  };
}

export function exampleCannabisOrderForTestPrint(): AdminOrderPayload {
  return {
    ...cannabisSale({ quantity: 2, productMessage: 'Batch MF-0422' }),
    totalAmount: 58.2,
    tax: 9.5,
    orderMessage: 'ID verified at POS',
    orderPaymentModelList: [{ paymentType: 'Card Reader', amount: 58.2, processingFee: 0 }],
  };
}

function restaurantSale(tacoNote: string): AdminOrderPayload {
  return {
    id: 10042,
    orderNumber: 'A-10042',
    paid: true,
    tips: 3,
    discount: 1,
    orderTypeModel: { type: 'Dine In' },
    orderDate: sampleTime(12, 5),
    tableNumber: 7,
    orderDetailsModelList: [
      {
        productName: 'Street Taco',
        basePrice: 4.5,
        quantity: 2,
        productMessage: tacoNote,
        orderDetailsVariantModels: [{ childVariantName: 'Corn Tortilla', variantPrice: 0 }],
        orderDetailsAddOnModelList: [
          { addonName: 'Guacamole', addonPrice: 0.75 },
          { addonName: 'Lime', addonPrice: 0 },
        ],
      },
      sampleLine({ productName: 'Horchata', basePrice: 3.5, quantity: 1 }),
    ],
  };
}

export function exampleRestaurantOrderForPreview(): AdminOrderPayload {
  return {
    ...restaurantSale('No onions'),
    totalAmount: 17.12,
    tax: 1.12,
    orderMessage: 'Extra napkins please',
    orderCheckoutDataList: [
      { fieldName: 'Name', fieldValue: 'Robin Sample' },
      { fieldName: 'Phone', fieldValue: '505-555-0142' },
      { fieldName: 'Server', fieldValue: 'Casey' },
    ],
    orderPaymentModelList: [{ paymentType: 'Cash', amount: 17.12, cashTendered: 20, change: 2.88 }],
  };
}

/** The dash and the dot show on paper how the printer treats characters beyond ASCII. */
export function exampleRestaurantOrderForTestPrint(): AdminOrderPayload {
  return {
    ...restaurantSale('Allergy — no dairy'),
    totalAmount: 24.67,
    originalTotalAmount: 25.67,
    tax: 8.25,
    changes: 0.33,
    orderMessage: 'Extra napkins · salsa on the side',
    mobileNumber: '505-555-0142',
    emailId: 'robin@example.com',
    orderCheckoutDataList: [
      { fieldName: 'Table', fieldValue: '7' },
      { fieldName: 'Server', fieldValue: 'Casey' },
    ],
    guestModel: { id: 1, firstName: 'Robin', lastName: 'Sample' },
    customer: { firstName: 'Robin', lastName: 'Sample', loyaltyPoints: 42 },
    orderPaymentModelList: [{ paymentType: 'Card Reader', amount: 27.67, processingFee: 0.32 }],
  };
}

export function exampleRetailOrderForTestPrint(): AdminOrderPayload {
  return {
    id: 55001,
    orderNumber: 'R-55001',
    paid: true,
    totalAmount: 47.83,
    originalTotalAmount: 52.83,
    tax: 7.5,
    tips: 0,
    discount: 5,
    changes: 0,
    orderTypeModel: { type: 'In Store' },
    orderDate: sampleTime(14, 18),
    orderMessage: 'Price match approved',
    customerName: 'Robin Sample',
    orderCheckoutDataList: [
      { fieldName: 'Cashier', fieldValue: 'Casey' },
      { fieldName: 'Register', fieldValue: 'REG-2' },
    ],
    orderPaymentModelList: [{ paymentType: 'Card Payment', amount: 47.83, processingFee: 1.19 }],
    orderDetailsModelList: [
      sampleLine({
        productName: '40112 · Trail Jacket',
        basePrice: 29.99,
        quantity: 1,
        productMessage: 'Returns within 30 days with tags',
        orderDetailsVariantModels: [{ childVariantName: 'Color: Forest', variantPrice: 0 }],
        productModel: { name: 'Apparel / Outerwear', categoryId: 12 },
      }),
      sampleLine({
        productName: '20877 · Steel Tumbler',
        basePrice: 19.99,
        quantity: 1,
        orderDetailsAddOnModelList: [{ addonName: 'Engraving', addonPrice: 2.85 }],
        productModel: { name: 'Drinkware', categoryId: 8 },
      }),
    ],
  };
}

/** No caller in the app. */
export function getTestPrintSampleOrder(businessType?: string | null): AdminOrderPayload {
  const type = (businessType ?? 'restaurant').toLowerCase();
  if (type.includes('cannabis')) return exampleCannabisOrderForTestPrint();
  return type.includes('retail') ? exampleRetailOrderForTestPrint() : exampleRestaurantOrderForTestPrint();
}

export {
  printKitchenTicketMobile,
  type KitchenTicketPrintRequest,
  type KitchenTicketPrintResult,
  type PrintKitchenTicket,
} from './kitchen-tickets';

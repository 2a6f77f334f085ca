export { TransactionNavigator } from './transaction-navigator';

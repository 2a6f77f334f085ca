import { testEveryScreen } from './tour';

testEveryScreen({ size: 'phone', scheme: 'dark' });

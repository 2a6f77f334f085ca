import { testEveryScreen } from './tour';

testEveryScreen({ size: 'tablet', scheme: 'light' });

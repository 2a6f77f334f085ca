import { displayModule } from './modules';
import { createSecondScreen } from './second-screen';

export const customerScreen = createSecondScreen(displayModule);

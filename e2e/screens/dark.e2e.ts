import { checkScreens } from '../harness/themedScreens.ts';

checkScreens('dark');

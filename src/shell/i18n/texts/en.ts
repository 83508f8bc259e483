import { textsOf } from './rows.ts';
import { userSections } from './userSections.ts';

export const texts = textsOf(userSections, 1);

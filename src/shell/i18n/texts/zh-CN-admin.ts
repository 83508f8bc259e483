import { adminSection } from './admin/adminSection.ts';
import { textsOf } from './rows.ts';

export const admin = textsOf(adminSection, 0);

import { paths } from '#shell/navigation/paths.ts';

export const isInConsole = () => `${window.location.pathname}/`.startsWith(`${paths.admin}/`);

import { Navigate } from 'react-router';
import { LoginPage } from '#auth/signIn/LoginPage.tsx';
import { isNativePlatform } from '#core/platform/runtime.ts';
import { paths } from '#shell/navigation/paths.ts';

/** The account that follows on the questionnaire in the shells. */
export const PreRegisterAccount = () => (isNativePlatform() ? <LoginPage /> : <Navigate to={paths.home} replace />);

import { Navigate } from 'react-router';
import { OnboardingForm } from '#auth/onboarding/OnboardingForm.tsx';
import { isNativePlatform } from '#core/platform/runtime.ts';
import { paths } from '#shell/navigation/paths.ts';

/** The questionnaire before there is an account; only the shells begin with it. */
export const PreRegisterForm = () =>
  isNativePlatform() ? <OnboardingForm mode="pre-register" /> : <Navigate to={paths.home} replace />;

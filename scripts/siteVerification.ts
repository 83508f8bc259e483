import type { Plugin } from 'vite';

/** The file that proves to a verification service whose site this is, where the deployment has one (see .env). */
export function siteVerification(): Plugin {
  return {
    name: 'site-verification',
    apply: 'build',
    generateBundle() {
      const { VITE_SITE_VERIFICATION_FILE: fileName, VITE_SITE_VERIFICATION_CODE: source } =
        this.environment.config.env;
      if (fileName && source) this.emitFile({ type: 'asset', fileName, source });
    },
  };
}

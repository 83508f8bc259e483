import type { ExecutionTarget, ModelPackage } from '#core/api/apiConfig.ts';

/** The package that the user chose for a scene, else the default one. Nothing when the chosen one is gone. */
export function effectivePackage(packages: ModelPackage[], target: ExecutionTarget): ModelPackage | undefined {
  if (target.selectedPackageId) return packages.find(({ id }) => id === target.selectedPackageId);
  return packages.find(({ isDefault }) => isDefault) ?? packages[0];
}

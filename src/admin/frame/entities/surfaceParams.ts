/** The query parameters of the entity surface: a reference, and the id of the chosen relation. */
export const ADMIN_ENTITY_PARAM = 'entity';
export const ADMIN_FACET_PARAM = 'facet';

/** The query with the surface as given; the parameters of the page beneath stay. */
export function withSurface(search: string, surface: { entity?: string; facet?: string }): string {
  const params = new URLSearchParams(search);
  for (const name of [ADMIN_ENTITY_PARAM, ADMIN_FACET_PARAM] as const) {
    const value = surface[name];
    if (value) params.set(name, value);
    else params.delete(name);
  }
  return params.toString();
}

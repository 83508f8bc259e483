/** A star between two moons, in the current text colour. */
export const BrandEmblem = ({ className }: { className?: string }) => (
  <svg viewBox="0 0 430 430" fill="currentColor" aria-hidden="true" className={className}>
    <path d="M215 62c9 96 48 144 153 153-105 9-144 57-153 153-9-96-48-144-153-153 105-9 144-57 153-153Z" />
    <path d="M334 74c3 24 13 34 37 37-24 3-34 13-37 37-3-24-13-34-37-37 24-3 34-13 37-37ZM96 294c2 18 10 26 28 28-18 2-26 10-28 28-2-18-10-26-28-28 18-2 26-10 28-28Z" />
    <path d="M252 14a204 204 0 0 1 164 164 236 236 0 0 0-164-164ZM178 416A204 204 0 0 1 14 252a236 236 0 0 0 164 164Z" />
  </svg>
);

/** Stands for a row of cards while they load. `className` is their grid. */
export const PlaceholderCards = ({ count = 4, className }: { count?: number; className: string }) => (
  <div aria-busy className={className}>
    {Array.from({ length: count }, (_, index) => (
      <div key={index} className="bg-raised h-21 animate-pulse rounded-lg" />
    ))}
  </div>
);

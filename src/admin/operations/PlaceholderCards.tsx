/** Stands for four cards while they load. `className` is their grid. */
export const PlaceholderCards = ({ className }: { className: string }) => (
  <div aria-busy className={className}>
    {Array.from({ length: 4 }, (_, index) => (
      <div key={index} className="bg-raised h-21 animate-pulse rounded-lg" />
    ))}
  </div>
);

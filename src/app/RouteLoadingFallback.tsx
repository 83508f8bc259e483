/** Stands where a page will be once it is known or loaded. */
export function RouteLoadingFallback({ text = '加载中…', testId }: { text?: string; testId?: string }) {
  return (
    <div aria-busy className="text-muted grid h-dvh place-items-center text-sm" data-testid={testId}>
      {text}
    </div>
  );
}

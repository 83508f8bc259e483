import { CachedImage } from '#shell/ui/CachedImage.tsx';

const HARNESS_SHARED_IMAGE_URL = 'http://127.0.0.1:3001/api/files/shared-avatar-test';
const HARNESS_SHARED_IMAGE_KEY = 'harness:shared-avatar';

/** Two pictures of one file, for browser tests. */
export const CachedImageHarnessPage = () => (
  <main data-testid="cached-image-harness-page" className="page-ambient min-h-dvh p-6">
    <h1 className="text-lg">Cached Image Harness</h1>
    <p className="text-muted mt-2 text-sm">两个实例共享同一张站内文件图片，验证只走统一缓存索引，不重复拉取。</p>
    <div className="mt-6 grid gap-4 md:grid-cols-2">
      {['A', 'B'].map((name) => (
        <figure key={name} className="bg-surface rounded-2xl border p-4">
          <figcaption className="mb-3 text-sm">实例 {name}</figcaption>
          <div className="h-40 overflow-hidden rounded-lg">
            <CachedImage
              imageKey={HARNESS_SHARED_IMAGE_KEY}
              src={HARNESS_SHARED_IMAGE_URL}
              alt={`共享测试图片 ${name}`}
              className="size-full object-cover"
            />
          </div>
        </figure>
      ))}
    </div>
  </main>
);

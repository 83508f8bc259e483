import { WandSparkles } from 'lucide-react';
import { splitItems } from '#admin/frame/splitItems.ts';
import { AdminBadge } from '#admin/frame/widgets/AdminBadge.tsx';
import { AdminField } from '#admin/frame/widgets/AdminField.tsx';
import { TextBlock } from '#admin/frame/widgets/JsonBlock.tsx';
import { fillPromptSamples } from '../promptSamples.ts';
import { StudioImage } from '../studioParts.tsx';
import { type ImageTemplateForm, previewCachePrefix } from './imageTemplateForm.ts';

export const ImageTemplateUserPreview = ({ form }: { form: ImageTemplateForm }) => (
  <div className="space-y-4 text-xs wrap-anywhere">
    <p className="text-muted">以下模拟用户在角色创建页面看到的效果（变量已填入示例值）</p>
    <div className="w-48 space-y-1.5">
      <StudioImage
        src={form.previewImageUrl}
        alt="预览图"
        cacheAs={previewCachePrefix(form)}
        className="aspect-3/4 rounded-xl"
      >
        <WandSparkles size={32} strokeWidth={1.5} />
      </StudioImage>
      <h3 className="text-sm">{form.name || '（未命名模板）'}</h3>
      {form.description && <p className="text-muted line-clamp-2">{form.description}</p>}
      <div className="flex flex-wrap gap-1">
        {splitItems(form.styleTags).map((tag, index) => (
          <AdminBadge key={index}>{tag}</AdminBadge>
        ))}
      </div>
    </div>
    <AdminField label="示例 Prompt（变量填充后）" isGroup>
      <TextBlock>{fillPromptSamples(form.promptTemplate) || '（Prompt 模板为空）'}</TextBlock>
    </AdminField>
    {form.referenceImageUrls.length > 0 && (
      <AdminField label="参考图（生成时使用，用户不可见）" isGroup>
        <div className="flex flex-wrap gap-2">
          {form.referenceImageUrls.map((url, index) => (
            <StudioImage key={index} src={url} alt="参考图" cacheAs="image-template-reference" className="size-20" />
          ))}
        </div>
      </AdminField>
    )}
    <div className="flex gap-1">
      {form.isActive ? <AdminBadge variant="success">✓ 已启用</AdminBadge> : <AdminBadge>× 已停用</AdminBadge>}
      {form.isOfficial && <AdminBadge variant="accent">官方模板</AdminBadge>}
    </div>
  </div>
);

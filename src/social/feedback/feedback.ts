import { type FeedbackType, submitFeedback } from '#core/api/feedback.ts';
import { uploadFile } from '#core/http/files.ts';
import { drawFitted, loadImage } from '#core/media/canvas.ts';
import { runtimeConfig } from '#core/platform/runtime.ts';
import { mutationOptions } from '#core/query/mutations.ts';

export const MAX_FEEDBACK_SCREENSHOTS = 3;
const FEEDBACK_PREVIEW_MAX_SIDE = 1600;
const FEEDBACK_PREVIEW_JPEG_QUALITY = 0.82;

export const FEEDBACK_TYPES: { value: FeedbackType; label: string; hint: string }[] = [
  { value: 'product_issue', label: '产品问题', hint: '功能不好找、入口不清楚、流程不顺' },
  { value: 'bad_experience', label: '体验不好', hint: '卡顿、操作别扭、页面展示有问题' },
  { value: 'content_quality', label: '内容质量', hint: '回复不准、角色不稳定、内容不符合预期' },
  { value: 'bug_report', label: 'Bug / 异常', hint: '报错、白屏、按钮没反应、上传失败' },
  { value: 'feature_request', label: '功能建议', hint: '你希望增加什么能力，为什么需要' },
  { value: 'other', label: '其他', hint: '其他想法或补充说明' },
];

export interface Screenshot {
  id: string;
  name: string;
  /** The preview. What is sent is the file itself. */
  url: string;
  file: File;
}

async function loadImageFromFile(file: File): Promise<HTMLImageElement> {
  const url = URL.createObjectURL(file);
  try {
    return await loadImage(url);
  } catch (cause) {
    throw new Error('IMAGE_LOAD_FAILED', { cause });
  } finally {
    URL.revokeObjectURL(url);
  }
}

async function downscaleFeedbackPreview(file: File): Promise<string> {
  const canvas = drawFitted(await loadImageFromFile(file), FEEDBACK_PREVIEW_MAX_SIDE, FEEDBACK_PREVIEW_MAX_SIDE);
  if (!canvas) throw new Error('CANVAS_CONTEXT_UNAVAILABLE');
  return canvas.toDataURL('image/jpeg', FEEDBACK_PREVIEW_JPEG_QUALITY);
}

let screenshotCount = 0;

async function toScreenshot(file: File): Promise<Screenshot> {
  return { id: String(++screenshotCount), name: file.name, url: await downscaleFeedbackPreview(file), file };
}

export const prepareScreenshotsMutation = mutationOptions({
  mutationFn: (files: File[]) => Promise.all(files.map(toScreenshot)),
});

export interface Feedback {
  feedbackType: FeedbackType;
  content: string;
  screenshots: Screenshot[];
}

export const emptyFeedback: Feedback = { feedbackType: 'product_issue', content: '', screenshots: [] };

interface FeedbackInput extends Feedback {
  source: string;
  pagePath: string;
}

export const submitFeedbackMutation = mutationOptions({
  async mutationFn({ screenshots, content, ...fields }: FeedbackInput) {
    const uploaded = await Promise.all(
      screenshots.map(({ file }) => uploadFile(file, { preset: 'original', visibility: 'public' })),
    );
    const attachmentFileIds = uploaded.map(({ id }) => id);
    return submitFeedback({ ...fields, content: content.trim(), platform: runtimeConfig.platform, attachmentFileIds });
  },
});

import { formatAdminDateTime } from '#admin/frame/formats.ts';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import type { AdminCharacterTemplate } from '#core/api/admin/templates.ts';
import { ConfirmAction } from '#shell/overlays/ConfirmAction.tsx';
import { FormFacts } from '../characterForm/formParts.tsx';
import {
  useDeleteAdminCharacterTemplate,
  usePublishAdminCharacterTemplate,
  useUnpublishAdminCharacterTemplate,
} from './templateQueries.ts';

interface StoredTemplateProps {
  template: AdminCharacterTemplate;
  onPlacementChanged: () => void;
  onDeleted: () => void;
}

/** The actions on the stored template, which take effect at once, and its facts. */
export function StoredTemplate({ template, onPlacementChanged, onDeleted }: StoredTemplateProps) {
  const publish = usePublishAdminCharacterTemplate();
  const unpublish = useUnpublishAdminCharacterTemplate();
  const archive = useDeleteAdminCharacterTemplate();
  const isPublished = template.status === 'published';
  const placement = isPublished ? unpublish : publish;

  return (
    <>
      <div className="flex justify-between gap-2">
        <AdminButton
          variant="secondary"
          disabled={publish.isPending || unpublish.isPending}
          onClick={() => placement.mutate(template.id, { onSuccess: onPlacementChanged })}
        >
          {isPublished ? '下架' : '发布'}
        </AdminButton>
        <ConfirmAction
          mutation={archive}
          target={template.id}
          title="删除模板"
          description={`确认删除模板「${template.name}」？此操作将归档该模板。`}
          confirmLabel="删除"
          confirmVariant="destructive"
          onSuccess={onDeleted}
        >
          {(ask) => (
            <AdminButton
              variant="ghost"
              data-testid="tpl-delete-btn"
              onClick={ask}
              className="text-destructive hover:text-destructive"
            >
              删除
            </AdminButton>
          )}
        </ConfirmAction>
      </div>
      <FormFacts>
        <p>ID: {template.id}</p>
        <p>
          来源: {template.origin === 'official' ? '官方' : '用户'}
          {template.originUserId && ` (${template.originUserId})`}
        </p>
        {template.parentTemplateId && <p>父模板: {template.parentTemplateId}</p>}
        <p>申领次数: {template.claimCount}</p>
        <p>实例数: {template.agentCount ?? '-'}</p>
        <p>创建: {formatAdminDateTime(template.createdAt)}</p>
        <p>更新: {formatAdminDateTime(template.updatedAt)}</p>
      </FormFacts>
    </>
  );
}

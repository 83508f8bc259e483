import { Eye } from 'lucide-react';
import { use, useState } from 'react';
import { reasonOf } from '#admin/frame/data/reasonOf.ts';
import { AdminChoiceButtons } from '#admin/frame/widgets/AdminChoiceButtons.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminLoadingState } from '#admin/frame/widgets/AdminStates.tsx';
import type { ImageTemplate } from '#core/api/admin/imageTemplates.ts';
import { confirmLeave, FormScopeContext } from '#shell/forms/unsavedForms.ts';
import { ConfirmAction } from '#shell/overlays/ConfirmAction.tsx';
import { useAdminImageTemplates, useDeleteAdminImageTemplate } from '../imageTemplateQueries.ts';
import { StudioError } from '../studioParts.tsx';
import { ImageTemplateEditor } from './ImageTemplateEditor.tsx';
import { ImageTemplateList } from './ImageTemplateList.tsx';
import { ImageTemplateUserPreview } from './ImageTemplateUserPreview.tsx';
import { ImageTemplateVersionPanel } from './ImageTemplateVersionPanel.tsx';
import { useTemplateEditor } from './useTemplateEditor.ts';

const modes = [
  { value: 'edit', label: '编辑' },
  { value: 'preview', label: '用户预览', icon: Eye },
];

export function ImageTemplatesTab() {
  const query = useAdminImageTemplates();
  return (
    <>
      <AdminQueryState query={query} loading={<AdminLoadingState message="加载中…" />}>
        {(templates) => <TemplateColumns templates={templates} />}
      </AdminQueryState>
    </>
  );
}

function TemplateColumns({ templates }: { templates: ImageTemplate[] }) {
  const [error, setError] = useState('');
  const [mode, setMode] = useState('edit');
  const [deleted, setDeleted] = useState<ImageTemplate | null>(null);
  const editor = useTemplateEditor(templates, setError);
  const remove = useDeleteAdminImageTemplate({ errorToast: false });
  const formScope = use(FormScopeContext);

  function select(template: ImageTemplate) {
    editor.select(template);
    setMode('edit');
  }
  function startNew() {
    editor.startNew();
    setMode('edit');
  }
  function reportFailedDeletion(failure: Error) {
    setError(reasonOf(failure, '模板删除失败'));
    setDeleted(null);
  }

  return (
    <div className="grid grid-cols-1 items-start gap-4 lg:grid-cols-[280px_minmax(0,1fr)] 2xl:grid-cols-[320px_minmax(0,1fr)_420px]">
      <ImageTemplateList
        templates={templates}
        selectedId={editor.template?.id}
        onSelect={select}
        onNew={() => confirmLeave(formScope, startNew)}
        onDelete={setDeleted}
      />
      <AdminPanel
        title={editor.template ? '编辑模板' : '新建模板'}
        actions={<AdminChoiceButtons label="视图" choices={modes} value={mode} onChange={setMode} />}
      >
        {error && <StudioError message={error} />}
        {mode === 'edit' ? (
          <ImageTemplateEditor editor={editor} />
        ) : (
          <ImageTemplateUserPreview form={editor.draft.values} />
        )}
      </AdminPanel>
      <div className="lg:max-2xl:col-start-2">
        <ImageTemplateVersionPanel templateId={editor.template?.id} isDirty={editor.isDirty} showError={setError} />
      </div>
      <ConfirmAction
        mutation={remove}
        target={deleted?.id ?? null}
        onClose={() => setDeleted(null)}
        onSuccess={(_, id) => editor.leaveDeleted(id)}
        onError={reportFailedDeletion}
        title="确认删除模板？"
        description={
          <span className="wrap-anywhere">此操作不可恢复。确认删除「{deleted?.name || deleted?.id}」？</span>
        }
        confirmLabel="删除"
        confirmVariant="destructive"
        confirmTestId="template-delete-confirm-btn"
      />
    </div>
  );
}

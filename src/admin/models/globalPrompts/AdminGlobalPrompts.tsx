import { Plus } from 'lucide-react';
import { useState } from 'react';
import { AdminButton } from '#admin/frame/widgets/AdminButton.tsx';
import { AdminPage } from '#admin/frame/widgets/AdminPageHeader.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import type { GlobalPromptSlot } from '#core/api/admin/globalPrompts.ts';
import { forgetDraftsOf } from '#shell/forms/keptDrafts.ts';
import { usePageNotice } from '#shell/ui/usePageNotice.tsx';
import { GlobalPromptCreateDrawer } from './GlobalPromptCreateDrawer.tsx';
import {
  useAdminGlobalPromptSlots,
  useDeleteAdminDynamicPromptSlot,
  useSaveAdminGlobalPrompt,
  useUpdateAdminDynamicPromptSlot,
} from './globalPromptQueries.ts';
import { GlobalPromptSlotCard } from './GlobalPromptSlotCard.tsx';
import { GlobalPromptVersionsModal } from './GlobalPromptVersionsModal.tsx';
import { SlotSettingsEditor } from './SlotSettingsEditor.tsx';
import { SlotTextEditor } from './SlotTextEditor.tsx';

export function AdminGlobalPrompts() {
  const slots = useAdminGlobalPromptSlots();
  // Shared by all cards: while one saves, no other can.
  const save = useSaveAdminGlobalPrompt();
  const update = useUpdateAdminDynamicPromptSlot();
  const remove = useDeleteAdminDynamicPromptSlot();
  const [notice, showNotice] = usePageNotice(3000);
  const [isCreating, setIsCreating] = useState(false);
  const [historyKey, setHistoryKey] = useState<string | null>(null);

  function deleteSlot({ slotKey, title }: GlobalPromptSlot) {
    if (!window.confirm(`确定删除「${title}」？内容和版本历史将被永久删除。`)) return;
    const onSuccess = () => {
      forgetDraftsOf(slotKey);
      showNotice('已删除槽位');
    };
    remove.mutate(slotKey, { onSuccess });
  }

  const card = (slot: GlobalPromptSlot) => (
    <GlobalPromptSlotCard
      key={slot.slotKey}
      slot={slot}
      onOpenHistory={() => setHistoryKey(slot.slotKey)}
      onDelete={() => deleteSlot(slot)}
    >
      {slot.isDynamic && <SlotSettingsEditor slot={slot} update={update} onNotice={showNotice} />}
      <SlotTextEditor slot={slot} save={save} onNotice={showNotice} />
    </GlobalPromptSlotCard>
  );
  return (
    <AdminPage
      title="全局系统提示词"
      description="平台级通用约束与系统规约。变量由系统注入（只读），这里只编辑各注入槽位的纯文本部分，保存后立即对全平台角色生效。"
      actions={
        <AdminButton onClick={() => setIsCreating(true)}>
          <Plus />
          新增槽位
        </AdminButton>
      }
    >
      {notice}
      <AdminQueryState query={slots}>{(list) => list.map(card)}</AdminQueryState>
      <GlobalPromptVersionsModal
        slotKey={historyKey}
        currentVersion={slots.data?.find(({ slotKey }) => slotKey === historyKey)?.version ?? 0}
        onClose={() => setHistoryKey(null)}
        onNotice={showNotice}
      />
      <GlobalPromptCreateDrawer isOpen={isCreating} onClose={() => setIsCreating(false)} onNotice={showNotice} />
    </AdminPage>
  );
}

import { useState } from 'react';
import { InitialAvatar } from '#admin/frame/drawers/InitialAvatar.tsx';
import { AdminPanel } from '#admin/frame/widgets/AdminPanel.tsx';
import { AdminQueryState } from '#admin/frame/widgets/AdminQueryState.tsx';
import { AdminPickList, AdminPickRow, AdminSplitView } from '#admin/frame/widgets/AdminSplitView.tsx';
import { AdminEmptyState } from '#admin/frame/widgets/AdminStates.tsx';
import { AdminToolbarSearch } from '#admin/frame/widgets/AdminToolbar.tsx';
import { TwoLines } from '#admin/frame/widgets/cells.tsx';
import type { AdminStickerUser } from '#core/api/admin/stickers.ts';
import { StickerGrid } from './StickerGrid.tsx';
import { formatStickerTime, StickerImage, stickerUserContact, stickerUserDisplayName } from './stickerParts.tsx';
import { useAdminStickerUsers, useAdminUserStickerCollection } from './stickerQueries.ts';

export function StickerUsersTab() {
  const [q, setQ] = useState('');
  const [userId, setUserId] = useState('');
  const users = useAdminStickerUsers({ q, limit: 80 });

  const row = (user: AdminStickerUser) => (
    <AdminPickRow
      key={user.id}
      testId={`admin-sticker-user-${user.id}`}
      isChosen={user.id === userId}
      onChoose={() => setUserId(user.id)}
    >
      <InitialAvatar src={user.avatarUrl} name={stickerUserDisplayName(user)} className="size-8" />
      <div className="min-w-0">
        <TwoLines
          first={stickerUserDisplayName(user)}
          second={`${user.packCount} 个包 · ${user.favoriteStickerCount} 个收藏表情 · ${formatStickerTime(user.lastStickerActivityAt)}`}
        />
      </div>
    </AdminPickRow>
  );
  return (
    <>
      <AdminToolbarSearch
        testId="admin-stickers-user-search"
        placeholder="搜索昵称、手机号、邮箱、用户 ID"
        value={q}
        onChange={setQ}
      />
      <AdminSplitView
        selectedKey={userId}
        hint="选择一个用户查看其表情包和收藏表情。"
        list={
          <AdminQueryState
            query={users}
            empty={<AdminEmptyState title="暂无用户收藏数据" description="调整搜索条件后重试。" />}
          >
            {(list) => <AdminPickList testId="admin-sticker-users-list">{list.map(row)}</AdminPickList>}
          </AdminQueryState>
        }
      >
        <UserStickerCollection userId={userId} />
      </AdminSplitView>
    </>
  );
}

function UserStickerCollection({ userId }: { userId: string }) {
  const collection = useAdminUserStickerCollection(userId);
  return (
    <AdminQueryState
      query={collection}
      notFound={<AdminEmptyState title="未找到用户" description="该用户不存在或无权限查看。" />}
    >
      {({ user, packs, favorites }) => (
        <AdminPanel
          testId="admin-sticker-user-collection"
          title={stickerUserDisplayName(user)}
          description={stickerUserContact(user)}
          className="text-xs"
        >
          <h3 className="text-xs">用户拥有的表情包</h3>
          {packs.map((pack) => (
            <div key={pack.packId} className="flex items-center gap-2.5">
              <StickerImage src={pack.coverUrl} />
              <div className="min-w-0">
                <TwoLines first={pack.name} second={`${pack.stickerCount} 张 · ${formatStickerTime(pack.addedAt)}`} />
              </div>
            </div>
          ))}
          {!packs.length && <p className="text-muted">暂无表情包</p>}
          <h3 className="mt-2 text-xs">用户收藏/常用表情</h3>
          {favorites.length ? (
            <StickerGrid stickers={favorites} isCompact />
          ) : (
            <p className="text-muted">暂无收藏表情</p>
          )}
        </AdminPanel>
      )}
    </AdminQueryState>
  );
}

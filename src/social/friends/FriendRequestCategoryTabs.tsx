import { UnderlineTabBar } from '#shell/ui/UnderlineTabBar.tsx';
import type { RequestCategory } from './friendRequests.ts';

interface FriendRequestCategoryTabsProps {
  activeCategory: RequestCategory;
  items: readonly { key: RequestCategory; label: string; badgeCount: number }[];
  onChange: (category: RequestCategory) => void;
}

export const FriendRequestCategoryTabs = ({ activeCategory, items, onChange }: FriendRequestCategoryTabsProps) => (
  <UnderlineTabBar
    tabs={items.map(({ key, label, badgeCount }) => ({ id: key, label, badge: badgeCount }))}
    activeTab={activeCategory}
    onSelect={onChange}
    dataTestId="friend-requests-category-cards"
    tabTestIdPrefix="friend-requests-card"
  />
);

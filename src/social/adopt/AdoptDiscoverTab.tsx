import { useQuery } from '@tanstack/react-query';
import { Avatar } from '#shell/ui/Avatar.tsx';
import { CachedImage } from '#shell/ui/CachedImage.tsx';
import { EmptyState } from '#shell/ui/EmptyState.tsx';
import { QueryState } from '#shell/ui/QueryState.tsx';
import { PageSpinner } from '#shell/ui/Spinner.tsx';
import { type AdoptCharacter, characterTemplateListQuery } from './adoptQueries.ts';

interface SelectProps {
  onSelect: (template: AdoptCharacter) => void;
}

export function AdoptDiscoverTab({ onSelect }: SelectProps) {
  const templates = useQuery(characterTemplateListQuery({ status: 'active', limit: 20 }));
  const moon = (
    <span aria-hidden="true" className="grid place-content-center text-2xl">
      🌙
    </span>
  );
  return (
    <div className="flex flex-col gap-4">
      <span className="bg-accent-soft text-accent text-2sm self-start rounded-full px-3 py-1.5 font-medium">推荐</span>
      <QueryState
        query={templates}
        loading={<PageSpinner />}
        isEmpty={({ length }) => length === 0}
        empty={<EmptyState icon={moon} title="还没有角色" hint="成为第一个创作者吧" />}
      >
        {(items) => <AdoptTemplateCardGrid templates={items} onSelect={onSelect} />}
      </QueryState>
    </div>
  );
}

const AdoptTemplateCardGrid = ({ templates, onSelect }: SelectProps & { templates: readonly AdoptCharacter[] }) => (
  <div className="grid grid-cols-2 justify-items-center gap-3 min-[840px]:grid-cols-3 min-[968px]:grid-cols-4 min-[1224px]:grid-cols-5">
    {templates.map((template) => (
      <TemplateCard key={template.id} template={template} onSelect={onSelect} />
    ))}
  </div>
);

function TemplateCard({ template, onSelect }: SelectProps & { template: AdoptCharacter }) {
  const { name, bio, illustrationUrl, avatarUrl } = template;
  const image = illustrationUrl || avatarUrl;
  return (
    <button
      type="button"
      aria-label={name}
      onClick={() => onSelect(template)}
      className="group bg-accent-soft relative grid aspect-188/330 w-full max-w-75 place-items-center overflow-hidden rounded-2xl text-left"
    >
      {image ? (
        <CachedImage
          src={image}
          alt=""
          loading="lazy"
          className="ease-glide absolute inset-0 size-full origin-top scale-120 object-cover object-top transition-transform duration-300 md:group-hover:scale-100"
        />
      ) : (
        <Avatar name={name} className="size-24" />
      )}
      <span className="absolute inset-x-0 bottom-0 flex flex-col gap-2 bg-linear-to-t from-black/80 via-black/60 via-60% to-transparent p-3 pt-10 wrap-anywhere text-white">
        <span className="text-md line-clamp-2 font-semibold md:group-hover:line-clamp-4">{name}</span>
        <span className="hidden flex-col gap-2 text-xs md:group-hover:flex">
          <span className="line-clamp-8">{bio || '在这个奇妙的世界里，相遇即是缘分。点击查看更多...'}</span>
          <span className="bg-accent text-on-accent rounded-full py-1.5 text-center font-medium">开始聊天</span>
        </span>
      </span>
    </button>
  );
}

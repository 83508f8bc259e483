import { useEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { Button } from '#shell/ui/Button.tsx';
import { SegmentedButtons } from '#shell/ui/SegmentedButtons.tsx';
import type { ScreenProps } from './campaign.ts';
import type { FortuneReading, SoulmateProfile } from './fortune.ts';
import { displayedSoulmate, SOULMATE_FIELD_LABELS } from './soulmateFields.ts';
import { SoulmateForm } from './SoulmateForm.tsx';

const genders = [
  { value: 'male', label: '他', testId: 'soulmate-gender-male' },
  { value: 'female', label: '她', testId: 'soulmate-gender-female' },
] as const;

export function SoulmatePanel({ campaign, reading }: ScreenProps & { reading: FortuneReading }) {
  const { gender, edits, typed } = useStore(campaign.store);
  const profile = displayedSoulmate(reading, gender, edits);
  const isEditing = typed !== null;

  // Profile and form are both longer than a phone's screen: each begins at its top.
  const panel = useRef<HTMLElement>(null);
  const wasEditing = useRef(isEditing);
  useEffect(() => {
    if (wasEditing.current !== isEditing) {
      panel.current?.focus();
      panel.current?.scrollIntoView();
    }
    wasEditing.current = isEditing;
  }, [isEditing]);

  return (
    <section
      ref={panel}
      tabIndex={-1}
      aria-labelledby="soulmate-title"
      className="bg-surface scroll-mt-24 rounded-2xl border p-5 outline-none md:sticky md:top-6"
    >
      <header className="flex items-center justify-between gap-3">
        <h2 id="soulmate-title" className="text-base">
          你的天命伴侣
        </h2>
        <SegmentedButtons
          label="天命伴侣的性别"
          choices={genders}
          value={gender}
          onChange={campaign.switchSoulmateGender}
          className="w-24"
        />
      </header>
      {typed ? (
        <SoulmateForm campaign={campaign} typed={typed} profile={profile} />
      ) : (
        <>
          <Profile profile={profile} />
          <Button variant="outline" data-testid="soulmate-edit" onClick={campaign.startEditing} className="mt-6 w-full">
            修改
          </Button>
        </>
      )}
    </section>
  );
}

function Profile({ profile }: { profile: SoulmateProfile }) {
  const { core, interests, style, relationshipType, relation, meetReason, backstory, extraRules } = profile;
  const sections = {
    core,
    interests,
    style,
    relation: `当前关系：${relationshipType}\n${relation}\n认识原因：${meetReason}`,
    backstory,
    ...(extraRules && { extraRules }),
  };
  return (
    <>
      <p className="theme-font-serif mt-6 font-sans text-2xl font-semibold">{profile.name}</p>
      <p className="text-2sm text-muted mt-1">
        {profile.genderLabel} · {profile.age}岁 · {profile.occupation}
      </p>
      <dl className="mt-6 space-y-5">
        {Object.entries(sections).map(([field, text]) => (
          <div key={field}>
            <dt className="text-2sm text-muted">{SOULMATE_FIELD_LABELS[field as keyof typeof sections]}</dt>
            <dd className="text-md mt-1 text-pretty break-words whitespace-pre-line">{text}</dd>
          </div>
        ))}
      </dl>
    </>
  );
}

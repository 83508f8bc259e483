import { useId } from 'react';
import type { RecordDraft } from '#shell/forms/useRecordDraft.ts';
import { FormLabel } from '#shell/ui/FormLabel.tsx';
import { ListRow } from '#shell/ui/ListRow.tsx';
import { ListSection } from '#shell/ui/ListSection.tsx';
import { SegmentedButtons } from '#shell/ui/SegmentedButtons.tsx';
import { Switch } from '#shell/ui/Switch.tsx';
import { TextArea } from '#shell/ui/TextArea.tsx';
import { TextField } from '#shell/ui/TextField.tsx';
import { SegmentedField } from '../SegmentedField.tsx';
import {
  NICKNAME_MAX_LENGTH,
  PERSONA_MAX_LENGTH,
  PROFILE_GENDER_OPTIONS,
  STRANGER_CHAT_POLICY_OPTIONS,
  type ProfileForm,
} from './profileForm.ts';

const genderChoices = PROFILE_GENDER_OPTIONS.map((option) => ({
  ...option,
  testId: `profile-settings-gender-${option.value}`,
}));
const policyChoices = STRANGER_CHAT_POLICY_OPTIONS.map((option) => ({
  ...option,
  testId: `profile-settings-stranger-policy-${option.value}`,
}));

export function ProfileFields({ draft: { values, set } }: { draft: RecordDraft<ProfileForm> }) {
  const personaId = useId();
  return (
    <>
      <TextField
        label="昵称"
        placeholder="请输入你的昵称"
        maxLength={NICKNAME_MAX_LENGTH}
        data-testid="profile-settings-input-nickname"
        value={values.nickname}
        onChange={(event) => set('nickname', event.target.value)}
      />
      <SegmentedField
        label="性别"
        choices={genderChoices}
        value={values.gender}
        onChange={(gender) => set('gender', gender)}
      />
      <div className="space-y-2">
        <FormLabel htmlFor={personaId} className="block">
          背景
        </FormLabel>
        <p className="text-muted text-xs">告诉 AI 你是谁，可以写性格特征、身份背景、习惯、边界和重要事实信息。</p>
        <TextArea
          id={personaId}
          rows={8}
          placeholder="例如：我是一个慢热的人，重视边界和真诚交流。平时喜欢音乐、旅行和 AI 相关内容。"
          maxLength={PERSONA_MAX_LENGTH}
          aria-describedby={`${personaId}-note`}
          data-testid="profile-settings-input-persona"
          value={values.profilePersona}
          onChange={(event) => set('profilePersona', event.target.value)}
        />
        <div className="text-muted flex justify-between gap-4 text-xs">
          <p id={`${personaId}-note`}>其他人会在你的资料页看到。</p>
          <p className="tabular-nums">
            {values.profilePersona.length}/{PERSONA_MAX_LENGTH}
          </p>
        </div>
      </div>
      <ListSection title="社交">
        <ListRow
          title="陌生人发消息"
          titleClassName="whitespace-nowrap"
          className="flex-wrap *:min-w-fit"
          trailing={
            <SegmentedButtons
              label="陌生人发消息"
              testId="profile-settings-stranger-policy-group"
              choices={policyChoices}
              value={values.defaultStrangerChatPolicy}
              onChange={(policy) => set('defaultStrangerChatPolicy', policy)}
            />
          }
        />
        <ListRow
          title="AI 主动加好友"
          trailing={
            <Switch
              aria-label="AI 主动加好友"
              data-testid="profile-settings-ai-auto-friend-toggle"
              checked={values.aiAutoFriendRequestEnabled}
              onCheckedChange={(isOn) => set('aiAutoFriendRequestEnabled', isOn)}
            />
          }
        />
      </ListSection>
    </>
  );
}

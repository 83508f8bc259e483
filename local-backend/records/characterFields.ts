import * as v from 'valibot';
import { nonEmptyText, lengths } from '../server/schemas.ts';

export const characterName = v.pipe(nonEmptyText('请给角色起个名字'), lengths.characterName);

/** Null clears it. */
const clearableText = v.nullable(v.string(), '');
const imageUrl = v.nullable(v.string());
const imageVariant = v.nullish(v.object({ url: v.string(), width: v.number(), height: v.number() }));

/** What the creation and editing forms send; an absent field stays as it is. */
export const CharacterFields = v.partial(
  v.object({
    name: characterName,
    gender: v.nullable(v.picklist(['male', 'female', 'other'])),
    worldId: v.nullable(v.string()),
    settingPrompt: clearableText,
    relationshipPrompt: clearableText,
    appearanceDescription: clearableText,
    speechStyleGuide: clearableText,
    forbiddenBehaviors: clearableText,
    firstMessageContent: v.nullable(v.pipe(v.string(), lengths.message), ''),
    voiceId: clearableText,
    avatarUrl: imageUrl,
    avatarVariants: v.nullable(
      v.object({ tiny: imageVariant, small: imageVariant, medium: imageVariant, original: imageVariant }),
    ),
    coverUrl: imageUrl,
    coverCrop: v.nullable(v.object({ focalX: v.number(), focalY: v.number(), zoom: v.number() })),
    backgroundImageUrl: imageUrl,
    isPublic: v.boolean(),
    publicIntro: v.nullable(v.pipe(v.string(), lengths.characterIntro), ''),
  }),
);

const pictureFields = ['avatarUrl', 'avatarVariants', 'coverUrl', 'coverCrop', 'backgroundImageUrl'] as const;
export const promptFields = [
  'settingPrompt',
  'relationshipPrompt',
  'appearanceDescription',
  'speechStyleGuide',
  'forbiddenBehaviors',
] as const;

/** As typed: even the name may still be empty. */
export const DraftFields = v.object({
  ...v.pick(CharacterFields, ['gender', ...promptFields, ...pictureFields]).entries,
  name: v.optional(v.nullable(v.pipe(v.string(), lengths.characterName), '')),
});

export const PersonalizationFields = v.object({
  ...v.pick(CharacterFields, pictureFields).entries,
  relationshipPromptOverride: v.nullish(v.string()),
  voiceId: v.nullish(v.string()),
});

/** Settings that this service doesn't know are kept and given back. */
export const CharacterSettingsFields = v.partial(
  v.looseObject({
    momentsEnabled: v.boolean(),
    proactiveEnabled: v.boolean(),
    statusUpdatesEnabled: v.boolean(),
    timelineVisible: v.boolean(),
    strangerChatPolicy: v.string(),
  }),
);

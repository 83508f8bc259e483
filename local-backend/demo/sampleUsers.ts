import * as v from 'valibot';
import { demoTime, demoValue } from './read.ts';

const SampleUser = v.object({
  userHandle: v.string(),
  nickname: v.string(),
  gender: v.picklist(['female', 'male', 'other', 'unspecified']),
  role: v.picklist(['USER', 'ADMIN', 'SUPER_ADMIN']),
  status: v.picklist(['ACTIVE', 'SUSPENDED']),
  contentDirections: v.array(v.string()),
  personalityTypes: v.array(v.string()),
  createdAt: demoTime,
  inviteCode: v.nullable(v.string()),
  habit: v.string(),
  platform: v.string(),
  /** Their favourite. */
  characterId: v.string(),
});
export type SampleUser = v.InferOutput<typeof SampleUser>;

/** The users behind the console's figures; the handle is also the id. The file keeps them as rows under columns. */
export function sampleUsers(): SampleUser[] {
  const columns = demoValue('operations', 'userColumns', v.array(v.string()));
  const rows = demoValue('operations', 'users', v.array(v.array(v.unknown())));
  return rows.map((row) => v.parse(SampleUser, Object.fromEntries(columns.map((name, i) => [name, row[i]]))));
}

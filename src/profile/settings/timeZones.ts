import { updateCurrentUser } from '#core/api/account.ts';
import { text } from '#core/lib/read.ts';
import { userTimeZone } from '#core/platform/timeZone.ts';
import { meQueryKeys } from '#core/query/keys.ts';
import { mutationOptions } from '#core/query/mutations.ts';
import { failureText } from '#shell/notices/failureText.ts';

export const TIME_ZONE_OPTIONS = [
  { value: 'Asia/Shanghai', label: '中国标准时间 (UTC+8)' },
  { value: 'Asia/Hong_Kong', label: '香港 (UTC+8)' },
  { value: 'Asia/Taipei', label: '台北 (UTC+8)' },
  { value: 'Asia/Singapore', label: '新加坡 (UTC+8)' },
  { value: 'Asia/Tokyo', label: '东京 (UTC+9)' },
  { value: 'Asia/Seoul', label: '首尔 (UTC+9)' },
  { value: 'America/New_York', label: '纽约 (UTC-5/-4)' },
  { value: 'America/Los_Angeles', label: '洛杉矶 (UTC-8/-7)' },
  { value: 'America/Chicago', label: '芝加哥 (UTC-6/-5)' },
  { value: 'Europe/London', label: '伦敦 (UTC+0/+1)' },
  { value: 'Europe/Paris', label: '巴黎 (UTC+1/+2)' },
  { value: 'Europe/Berlin', label: '柏林 (UTC+1/+2)' },
  { value: 'Australia/Sydney', label: '悉尼 (UTC+10/+11)' },
];

export const timeZoneMutation = mutationOptions({
  mutationFn: (timezone: string) => updateCurrentUser({ timezone }),
  onSuccess: (user) => userTimeZone.set(text(user.timezone)),
  meta: { invalidates: [meQueryKeys.all], awaitsRefetch: true, errorText: failureText },
});

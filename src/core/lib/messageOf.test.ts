import { expect, it } from 'vitest';
import { ApiError } from '../http/apiError.ts';
import { messageOf } from './messageOf.ts';

it.each([
  [new Error('好友已满'), '好友已满'],
  [new Error(''), '保存失败'],
  [new ApiError({}, 500), '保存失败'],
  ['thrown', '保存失败'],
  [new TypeError('Failed to fetch'), '保存失败'],
  [new DOMException('signal timed out', 'TimeoutError'), '保存失败'],
  [new SyntaxError('Unexpected token <'), '保存失败'],
])('%s reads "%s"', (error, text) => expect(messageOf(error, '保存失败')).toBe(text));

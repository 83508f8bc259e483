interface Copy {
  title: string;
  description?: string;
}

const keepTalking = { title: '再聊几句就要登录啦', description: '登录后所有对话和角色都会保留～' };
const beforePublishing = { title: '发布前请先登录', description: '草稿已保存' };
const signInFirst = { title: '此功能需要登录', description: '请登录后继续' };

/** What a guest is told, by what they tried to do. */
const LOGIN_REQUIRED_COPY: Readonly<Record<string, Copy>> = {
  'chat.send-message': keepTalking,
  'chat.create-conversation': keepTalking,
  'friend.add-character': { title: '想加更多角色？', description: '登录解锁～' },
  'friend.add-user': { title: '加好友需要先登录哦', description: '登录后即可添加好友' },
  'content.publish.post': beforePublishing,
  'content.publish.character': beforePublishing,
  'content.publish.world': beforePublishing,
  'profile.edit.public': { title: '修改公开资料需要登录', description: '登录后即可编辑资料' },
  'voice.tts': { title: 'TTS 试用需要登录', description: '登录后即可使用语音合成' },
  'voice.stt': { title: '语音转文字额度用完啦', description: '登录后可继续使用' },
  'upload.file': { title: '上传文件需要登录', description: '登录后即可上传更多文件' },
  'agent.create': { title: '创建专属角色需要登录', description: '登录后即可创建角色' },
  'memory.long-term-write': { title: '登录以保存记忆' },
  'notification.subscribe': { title: '登录以接收通知' },
};

export const getLoginRequiredCopy = (capabilityCode: string | null): Copy =>
  LOGIN_REQUIRED_COPY[capabilityCode ?? ''] ?? signInFirst;

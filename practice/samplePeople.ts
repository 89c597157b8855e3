/*
 * Builds a fixed list of people whose ids derive from their login IDs alone, so that projects and
 * tickets can point to a person by login ID.
 */
import { stableId } from './ids';
import type { Person } from './world';

/**
 * `more` is spread last, so an entry can replace any default, such as the null password.
 */
const person = (loginId: string, displayName: string, more: Partial<Person> = {}): Person => ({
  id: stableId(`person ${loginId}`),
  displayName,
  loginId,
  password: null,
  mustChangePassword: false,
  isSystemAdmin: false,
  avatarVersion: stableId(`picture ${loginId}`),
  ...more,
});

export const samplePeople: readonly Person[] = [
  person('sagiri', '佐倉さぎり', { password: 'sakura-no-michi' }),
  person('asahi', '朝比奈陽', { password: 'hajimete-2024', mustChangePassword: true, avatarVersion: null }),
  person('kuroda', '黒田誠一', { password: 'kanri-kanri-kanri', isSystemAdmin: true }),
  person('mizuho', '水原みずほ'),
  person('takumi', '高梨匠'),
  person('kaede', '若林楓'),
  person('sota', '森下颯太'),
  person('haruka', '遠藤遥'),
  person('ren', '藤堂蓮'),
  person('minato', '三浦湊', { avatarVersion: null }),
  person('akane', '椎名茜'),
  person('jun', '大槻純'),
  person('yui', '宮本結衣'),
];

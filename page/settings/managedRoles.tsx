/*
 * Pairs the managed roles with their display names and offers them as a select, whose choice
 * reaches the caller as a parsed role instead of a raw string.
 */
import type { ComponentProps } from 'react';
import { type ManagedRole, managedRoleSchema } from '#shared/accounts/userManagement';
import { Select } from '../kit';

export const ROLE_NAMES: Readonly<Record<ManagedRole, string>> = { member: 'メンバー', admin: '管理者' };

interface RoleSelectProps extends Omit<ComponentProps<'select'>, 'value' | 'onChange'> {
  value: ManagedRole;
  onChange(role: ManagedRole): void;
}

/**
 * `onChange` is taken out before the spread, so the remaining props, `value` among them, cannot
 * replace the parsing handler. A value that the schema refuses throws and never reaches the
 * caller.
 */
export const RoleSelect = ({ onChange, ...select }: RoleSelectProps) => (
  <Select onChange={(event) => onChange(managedRoleSchema.parse(event.target.value))} {...select}>
    {Object.entries(ROLE_NAMES).map(([role, name]) => (
      <option key={role} value={role}>
        {name}
      </option>
    ))}
  </Select>
);

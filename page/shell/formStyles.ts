import { buttonLook, fieldLook } from '../kit';

/** The kit's looks for forms that draw their own elements. */
export const button = buttonLook('plain');
export const primary = buttonLook('accent');
export const input = fieldLook;

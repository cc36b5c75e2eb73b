import { app } from '@/core/application';

/** A telesales shop takes orders on the phone: goods and money change hands elsewhere. */
export const isTelesales = (): boolean => String(app.currentUser?.shopType) === '7';

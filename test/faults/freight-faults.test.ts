/*
 * Runs the roads of freight left unpaid through payOnce for a single customer, with disk and
 * printer mocked.
 */
import { vi } from 'vitest';
import { freightLeftUnpaid } from './paid-then-saved';
import { oneCustomer, payOnce } from './served-customer';

vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

payOnce(freightLeftUnpaid, oneCustomer);

/*
 * Runs the roads of an order and of an account's top-up with `allCustomers`, over a stepped file
 * system.
 */
import { vi } from 'vitest';
import { accountToppedUp, orderPaid } from './paid-then-saved';
import { allCustomers, payOnce } from './served-customer';

vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

payOnce({ ...orderPaid, ...accountToppedUp }, allCustomers);

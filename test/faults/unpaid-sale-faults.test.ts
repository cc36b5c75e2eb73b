/*
 * Puts the roads of saleLeftUnpaid through payOnce with each customer, including refusals, late
 * passwords and cash.
 */
import { vi } from 'vitest';
import { saleLeftUnpaid } from './paid-then-saved';
import { allCustomers, payOnce } from './served-customer';

vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

payOnce(saleLeftUnpaid, allCustomers);

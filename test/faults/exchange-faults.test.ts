/*
 * Runs both kinds of exchange, merged into one table of roads, through payOnce for a single
 * customer, with the disk and printer mocked.
 */
import { vi } from 'vitest';
import { exchangeLeftUnpaid } from './paid-then-saved';
import { exchangeSaved } from './saved-then-paid';
import { oneCustomer, payOnce } from './served-customer';

vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

payOnce({ ...exchangeSaved, ...exchangeLeftUnpaid }, oneCustomer);

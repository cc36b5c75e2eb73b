/*
 * Runs payOnce on the goodsSold roads for allCustomers, with files going through filesInSteps and
 * printing silenced.
 */
import { vi } from 'vitest';
import { goodsSold } from './saved-then-paid';
import { allCustomers, payOnce } from './served-customer';

vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

payOnce(goodsSold, allCustomers);

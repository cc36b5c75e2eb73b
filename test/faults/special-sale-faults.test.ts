/*
 * Tries four groups of sales in payOnce, each with the one customer who simply pays.
 */
import { vi } from 'vitest';
import { serviceLeftUnpaid, topUpFoundPaid } from './paid-then-saved';
import { finishedSalesSentHome, specialSalesSaved } from './saved-then-paid';
import { oneCustomer, payOnce } from './served-customer';

// Vitest lifts this above the imports, so the factory imports steps itself.
vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

payOnce(
  { ...specialSalesSaved, ...finishedSalesSentHome, ...topUpFoundPaid, ...serviceLeftUnpaid },
  oneCustomer,
);

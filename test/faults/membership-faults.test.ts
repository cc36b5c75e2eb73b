/*
 * Runs memberships bought with all customers, and those given back with just one, through payOnce,
 * with disk and printer mocked.
 */
import { vi } from 'vitest';
import { membershipsBought, membershipsGivenBack } from './memberships';
import { allCustomers, oneCustomer, payOnce } from './served-customer';

vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

payOnce(membershipsBought, allCustomers);
payOnce(membershipsGivenBack, oneCustomer);

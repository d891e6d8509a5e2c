/** Drugs are matched by name everywhere, whatever the capitals and blanks around it. */

export const drugKey = (drug: string): string => drug.trim().toLowerCase();

export const sameDrug = (one: string, other: string): boolean => drugKey(one) === drugKey(other);

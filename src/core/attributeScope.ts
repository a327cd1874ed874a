import { countryName } from './countries';
import { jobName } from './jobs';
import type { TextId } from './texts';

interface Scope {
  job?: number;
  country?: number;
  sex?: number;
  /** Id of the text with the name of the job, country or sex. */
  language: TextId;
}

/**
 * The heroes and troops that an attribute of this kind helps: 1 to 5 a job, 11 to 13 a country, 21 and 22 a sex. Null
 * means all.
 */
export function attributeScope(kind: number | string | undefined): Scope | null {
  const number = Number(kind);
  if (number >= 1 && number <= 5) return { job: number, language: jobName(number) };
  if (number >= 11 && number <= 13) return { country: number - 10, language: countryName(number - 10) };
  if (number === 21 || number === 22) return { sex: number - 20, language: number === 21 ? 101015 : 101016 };
  return null;
}

/** Whether an attribute of this kind helps a hero or troop type. */
export function attributeHelps(
  kind: number | string | undefined,
  unit: { job: unknown; country: unknown; sex: unknown },
): boolean {
  const scope = kind ? attributeScope(kind) : null;
  if (!scope) return true;
  const { job, country, sex } = scope;
  return (
    (!job || job === Number(unit.job)) &&
    (!country || country === Number(unit.country)) &&
    (!sex || sex === Number(unit.sex))
  );
}

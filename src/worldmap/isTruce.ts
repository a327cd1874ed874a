import { ManageBasis } from '../core/ManageBasis';
import { Truce } from './cityRules';

/** Cities rest by their own hours, by those of the dynasty's war, and while servers fight each other. */
export function isTruce(): boolean {
  const { CityData, FourServerWarLogic, classes } = ManageBasis;
  return [
    CityData?.getTruceState(),
    classes.DynastyLogic?.getDynastyTruceState(),
    FourServerWarLogic?.inst.getTruceState(),
  ].includes(Truce.RESTS);
}

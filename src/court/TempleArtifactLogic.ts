import * as artifactDots from './artifactDots';
import * as artifactLevels from './artifactLevels';
import * as artifactProps from './artifactProps';
import * as artifactRequests from './artifactRequests';
import { ARTIFACTS, MAX_STONE_LEVEL } from './artifactRules';
import * as godStones from './godStones';
import * as ownArtifacts from './ownArtifacts';
import { artifactState } from './ownArtifacts';

/**
 * All functions about the nine artifacts of the temple and their god stones. Each file that is listed here has one
 * subject.
 */
export const TempleArtifactLogic = {
  ...ownArtifacts,
  ...artifactRequests,
  ...artifactProps,
  ...artifactLevels,
  ...artifactDots,
  ...godStones,

  totalArtifactNum: ARTIFACTS.length,
  stoneMaxLv: MAX_STONE_LEVEL,
  /** Id by which `getDropFromById` finds the sources of god stones. */
  jumpID: 141,

  get ArtiLv() {
    return artifactState.ArtiLv;
  },
  get ArtiExp() {
    return artifactState.ArtiExp;
  },
  get totalPower() {
    return artifactState.totalPower;
  },
  get artifactPower() {
    return artifactState.artifactPower;
  },
  get lastPower() {
    return artifactState.lastPower;
  },
  get ArtifactData() {
    return artifactState.ArtifactData;
  },
  get GodStoneData() {
    return artifactState.GodStoneData;
  },
  get funidTempleData() {
    return artifactState.funidTempleData;
  },

  // Further names of the same members
  get stoneRealData() {
    return artifactState.GodStoneData;
  },
  get weaponData() {
    return artifactState.ArtifactData;
  },
  WeaponInfoInit: ownArtifacts.keepInfo,
  getStoneByFunid: ownArtifacts.getFunidStone,
  getRedPoint: artifactDots.getCLRed,
};

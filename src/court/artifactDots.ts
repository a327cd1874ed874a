import { canPay } from '../core/costs';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { costOfNext, getMaxLevel } from './artifactLevels';
import { artifactRow, isReached } from './artifactProps';
import { ARTIFACTS, SITES, MAX_STONE_LEVEL } from './artifactRules';
import { getFunidArrStone, getFunidStone, getSkillByIdx, artifactState, stoneAt } from './ownArtifacts';

// Red dots of the temple: which artifacts and stones can be improved now.

/** Whether the player can pay for the next level that all artifacts share. */
export function redForCanUp(): boolean {
  if (!FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_ARTIFACT) || artifactState.ArtiLv >= getMaxLevel())
    return false;
  return canPay(costOfNext(artifactState.ArtiLv));
}

/** Whether the player has a loose stone of a higher level than the stone in this site. */
export function isCanChange(site: number): boolean {
  if (artifactState.ArtifactData[site] === undefined || !isReached(site)) return false;
  const lv = stoneAt(site)?.temItem.level ?? 0;
  return getFunidArrStone(artifactRow(site)?.itype).some(({ stoneLv }) => stoneLv > lv);
}

/**
 * Whether the stone in a site can gain a level. It gains experience by consuming loose stones of the same kind, but none
 * of a higher level than its own.
 */
export function singeleLevelUp(site: number): boolean {
  const stone = stoneAt(site);
  if (!stone || stone.stoneLv >= MAX_STONE_LEVEL) return false;
  const levelRow = (lv: number) => TemplateReader.getTemplateById(TemplateReader.TEMPLE_STONELv, lv);
  const neededExp = levelRow(stone.stoneLv + 1)?.exp ?? Infinity;
  let availableExp = stone.stoneExp;
  for (const { stoneLv, stoneExp } of getFunidStone(stone.funid)) {
    if (stoneLv > stone.stoneLv) continue;
    // A consumed stone gives the experience that it has gained, and a fixed amount for its level.
    availableExp += stoneExp + (levelRow(stoneLv)?.exp1 ?? 0);
  }
  return availableExp >= neededExp;
}

/** Whether a better stone can be set into one of the artifact's sites. */
export function isShowRedPoint(artifact: number): boolean {
  return SITES.some((site) => isCanChange(artifact + site));
}

/** Whether one of the artifact's stones can gain a level. */
export function isLevelUp(artifact: number): boolean {
  return SITES.some((site) => singeleLevelUp(artifact + site));
}

export function getTempleUpgrade(artifact: number, star: number): RowOf<'TempleWepCLUpgrade'>[] {
  return TemplateReader.getTemplateArray(TemplateReader.TEMPLEWEPCL_UPGRADE, { gp: 10 * artifact + star });
}

export function getTemoleCL(group: number): RowOf<'TempleWepCL'>[] {
  return TemplateReader.getTemplateArray(TemplateReader.TEMPLEWEPCL, { gp: group });
}

/** Whether all attributes have reached the maximum of the current star, so that the next star is possible. */
export function isCanStarUp(artifact: number): boolean {
  const artifactData = getSkillByIdx(artifact);
  return (
    !!artifactData &&
    getTemoleCL(10 * artifact + artifactData.rank).every(
      ({ property, max }) => (artifactData.propMap[property] ?? 0) >= max,
    )
  );
}

/** Whether the player can pay for refining the artifact, which raises its attributes. */
export function getTempleCL(artifact: number): boolean {
  const artifactData = getSkillByIdx(artifact);
  if (!artifactData || artifactData.rank > SysGameConfig.HERO_MAX_STAR) return false;
  if (!FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_ARTIFACT_REFRESH)) return false;
  const [row] = getTemoleCL(10 * artifact + artifactData.rank);
  return !!row && canPay(splitList(row.cost)[0]);
}

/** Whether the player can pay for the artifact's next star. */
export function getTempleCLStar(artifact: number): boolean {
  const artifactData = getSkillByIdx(artifact);
  if (!artifactData || artifactData.rank >= GameDataConfig.HERO_STAR) return false;
  const [row] = getTempleUpgrade(artifact, Math.min(artifactData.rank + 1, SysGameConfig.HERO_MAX_STAR));
  return !!row && splitList(row.cost).every((cost) => canPay(cost));
}

function canRefine(artifact: number): boolean {
  return isCanStarUp(artifact) ? getTempleCLStar(artifact) : getTempleCL(artifact);
}

/** Whether the player can improve anything about the artifact now. */
export function getALLSingleRed(artifact: number): boolean {
  if (!artifactRow(artifact) || !isReached(artifact)) return false;
  return isLevelUp(artifact) || isShowRedPoint(artifact) || canRefine(artifact);
}

export function getCLRed(): boolean {
  return (
    FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_ARTIFACT) &&
    ARTIFACTS.some((id) => isReached(id) && canRefine(id))
  );
}

export function getAllRedePoint(): boolean {
  return FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_ARTIFACT) && ARTIFACTS.some(getALLSingleRed);
}

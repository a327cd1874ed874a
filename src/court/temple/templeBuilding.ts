import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';

/** Redraws the temple in the player's city, whose red dot shows that something can be upgraded inside. */
export function redrawTempleInCity(): void {
  const temple = ManageBasis.classes.BuildData.getBuildInfoByBuildID(GameDataConfig.BUILD_ID_TEMPLE) as
    | { landID?: number }
    | null
    | undefined;
  GameEventManager.event(GameEventType.BUILD_UPDATE, { landID: temple?.landID });
}

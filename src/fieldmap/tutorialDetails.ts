import type { SettingId } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { Messages } from '../generated/proto/messages';
import { decode, encode, type Init, type MessageName } from '../proto/codec';
import type { Reply } from '../proto/Proto';
import { elementRow } from './elements/elementRows';
import { type Point } from './grid';
import { field, Lesson, TREASURE_VARIANT } from './shownMap';
import { tutorialTarget } from './tutorialTargets';
import { MONSTER } from './elements/elementTypes';

// Details of the resource and the monster to which the tutorial sends the player. Only the client knows these two
// elements, so it answers its own requests for them. The replies have the same form as those of the server.

/** Health of a monster or hero that is unhurt, in hundredths of a percent. */
export const FULL_HEALTH = '10000';
const DETAILS = {
  resource: 'ProtoQinHuangTreasure.TreasureGetCollectResourceInfoResp',
  monster: 'ProtoQinHuangTreasure.TreasureGetWildMonsterInfoResp',
} as const;

/** Ids of the settings with the shown rewards. */
const DROPS: { [kind: string]: SettingId } = { resource: 801029, monster: 801030 };

/** Whether the tutorial still has a simulated march to show. */
export const isExpeditionDue = (): boolean => SysGameConfig.GUIDE_ONGOING && field.guide < Lesson.NONE;

/**
 * Details of the resource in the tutorial, as the server would send them; null after this part of the tutorial. Only the
 * client knows this resource.
 */
export function resourceDetails(): Reply<'ProtoQinHuangTreasure_TreasureGetCollectResourceInfoReq'> | null {
  const isGatheringDue = SysGameConfig.GUIDE_ONGOING && field.guide === Lesson.GATHER;
  const resource = isGatheringDue ? tutorialTarget('resource') : null;
  if (!resource) return null;
  // The column `data` of a resource is "type:id:amount".
  const amount = elementRow(resource.element, TREASURE_VARIANT)?.data.split(':')[2];
  const resourceInfo = {
    destinationCoordinateInfo: cellOf(resource),
    resourceId: resource.element,
    dropItem: TemplateReader.getGameConfig(DROPS.resource),
    remainderResource: Number(amount),
  };
  return asReceived(DETAILS.resource, { resourceInfo });
}

/** The reply that the server would send for the monster of the tutorial. */
export function monsterDetails(): Reply<'ProtoQinHuangTreasure_TreasureGetWildMonsterInfoReq'> | null {
  const monster = isExpeditionDue() ? tutorialTarget('monster') : null;
  const row = monster && elementRow(monster.element, TREASURE_VARIANT);
  if (!row) return null;
  const resourceInfo = {
    destinationCoordinateInfo: cellOf(monster),
    resourceId: monster.element,
    dropItem: TemplateReader.getGameConfig(DROPS.monster),
    elementType: MONSTER,
    wildMonsterHPRate: FULL_HEALTH,
    name: row.name,
    leader: row.leader,
    npcLv: row.lv,
    power: monster.power,
  };
  return asReceived(DETAILS.monster, { resourceInfo });
}

/** Returns a message as if it had been received from the server: missing fields get their default values. */
export function asReceived<Name extends MessageName>(name: Name, message: Init<Messages[Name]>): Messages[Name] {
  return decode(name, encode(name, message));
}

export const cellOf = ({ x, y }: Point) => ({ X: x, Y: y });

import { cleanName } from '../core/cleanName';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { MessageBoxID } from '../core/MessageBoxID';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { Proto, type Reply } from '../proto/Proto';
import { CityWarLogic } from './CityWarLogic';
import type { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import { PlayerGroupsData } from './PlayerGroupsData';

const { API } = Proto;
const DISMISS = 109015;
const DISMISSED = 109006;

/** Forms, changes and dismisses troop groups, and hears what has become of them. */
export class PlayerGroupsLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGroupsGetAllGroupsReq(): void {
    Requests.send(API.ProtoGroups_GroupsGetAllGroupsReq);
  }

  static recvGroupsGetAllGroupsReq(reply: Reply<'ProtoGroups_GroupsGetAllGroupsReq'>): void {
    PlayerGroupsData.inst.setAllGroups(reply);
    GameEventManager.event(GameEventType.PLAYERGROUPS_UPDATE);
    GameEventManager.eventMsg(API.ProtoGroups_GroupsGetAllGroupsReq, reply);
  }

  static sendGroupsUpdateGroupsReq(): void {
    Requests.send(API.ProtoGroups_GroupsUpdateGroupsReq);
  }

  /** Also comes by itself whenever groups change. */
  static recvGroupsUpdateGroupsReq({ playerGroups }: Reply<'ProtoGroups_GroupsUpdateGroupsReq'>): void {
    for (const group of Object.values(playerGroups)) PlayerGroupsData.inst.put(group);
    GameEventManager.event(GameEventType.PLAYERGROUPS_UPDATE);
  }

  /** The heroes by place, -1 for an empty one. Group 0 is a new one. */
  static sendGroupsAddGroupReq(groupUid: number, name: string, heroUids: readonly (number | string)[]): void {
    Requests.send(
      API.ProtoGroups_GroupsAddGroupReq,
      { groupUid, name: cleanName(name), heroStr: heroUids.join(',') },
      { once: groupUid },
    );
  }

  static recvGroupsAddGroupReq({ playerGroups }: Reply<'ProtoGroups_GroupsAddGroupReq'>): void {
    if (playerGroups) PlayerGroupsData.inst.put(playerGroups);
    GameEventManager.event(GameEventType.PLAYERGROUPS_UPDATE);
    guideDone();
  }

  /** Asks the player first. A group that fights in the given city is dismissed from within its war. */
  static sendGroupsDismissGroupsReq(uids: number | string, cityId = 0, confirm = true): void {
    if (confirm) {
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: 0,
        popupID: MessageBoxID.GROUPS_DISMISS,
        content: TemplateReader.getLanguageById(DISMISS),
        okHandler: Callback.of(PlayerGroupsLogic, PlayerGroupsLogic.sendGroupsDismissGroupsReq, [uids, cityId, false]),
      });
      return;
    }
    const list = String(uids).split(',').map(Number);
    const fights = (uid: number) => {
      const group = PlayerGroupsData.inst.getGroupsByUID(uid);
      return group?.nState === HeroState.CITY_WAR && group.getCityID() === cityId;
    };
    if (cityId > 0 && list.some(fights)) CityWarLogic.cityWarEnter(cityId);
    Requests.send(API.ProtoGroups_GroupsDismissGroupsReq, { uids: list }, { once: String(uids) });
  }

  static recvGroupsDismissGroupsReq({ uids }: Reply<'ProtoGroups_GroupsDismissGroupsReq'>): void {
    prompt(DISMISSED);
    for (const uid of uids) PlayerGroupsData.inst.mapGroups.delete(uid);
    GameEventManager.event(GameEventType.PLAYERGROUPS_UPDATE);
  }

  /** Before a group sets out; its new state comes as a change of the group. */
  static sendGroupsStatusReq(groupUid: number, secstate: HeroCityWarState): void {
    Requests.send(API.ProtoGroups_GroupsResetGroupsStatusReq, { groupUid, secstate });
  }

  /** The heroes of anybody's march. */
  static sendGroupsGetHeroInfo(playerUid: number | string, heroUidStr: string): void {
    Requests.send(API.ProtoGroups_GroupsGetHeroInfoReq, { playerUid, heroUidStr });
  }

  static recvGroupsGetHeroInfo(reply: Reply<'ProtoGroups_GroupsGetHeroInfoReq'>): void {
    GameEventManager.eventMsg(API.ProtoGroups_GroupsGetHeroInfoReq, reply);
  }

  /** The phantom cards that a group is shown as, 0 for none. */
  static sendUpdatePhantomId(uid: number, heroShowPhathomId: number, armyShowPhathomId: number): void {
    Requests.send(
      API.ProtoGroups_GroupsUpdateShowPhantomBodyReq,
      { uid, heroShowPhathomId, armyShowPhathomId },
      { once: uid },
    );
  }

  static recvUpdatePhantomId({ playerGroups }: Reply<'ProtoGroups_GroupsUpdateShowPhantomBodyReq'>): void {
    if (playerGroups && PlayerGroupsData.inst.getGroupsByUID(playerGroups.uid)) PlayerGroupsData.inst.put(playerGroups);
    GameEventManager.event(GameEventType.PLAYERGROUPS_UPDATE);
  }
}

import type { Messages } from '../../generated/proto/messages';
import { CharData } from '../../player/CharData';

/** A player in a room of the joint assaults. */
export interface InstanceDWRoomPlayerData {
  playerUID: number;
  /** Portrait and frame, as "hero id:frame id". */
  strPlayerHead: string;
  name: string;
  power: number;
  /** 1 if he has won already, which weakens the enemy for the other players. */
  state: number;
  lv: number;
  /** Whether he only assists: he has won this fortress before, and needs no attempt. */
  isXZtag: boolean;
}

/** A room of the joint assaults, in which players gather to attack a fortress. */
export interface InstanceDWRoomData {
  roomUID: number;
  /** Id of the fortress. */
  passID: number;
  /** Empty if everybody can join. */
  password: string;
  /** The players. The first one is the leader. */
  aryPlayer: InstanceDWRoomPlayerData[];
}

export const readRoom = ({
  uid,
  instId,
  password,
  otherInfos,
}: Messages['ProtoOrganize.RoomInfo']): InstanceDWRoomData => ({
  roomUID: uid,
  passID: instId,
  password,
  aryPlayer: otherInfos.map(readPlayer),
});

/** Reads a player from "uid,portrait:frame,name,power,has won,level,assists". */
function readPlayer(text: string): InstanceDWRoomPlayerData {
  const [uid, strPlayerHead, name, power, state, lv, assists = '0'] = text.split(',');
  return {
    playerUID: Number(uid),
    strPlayerHead,
    name,
    power: Number(power),
    state: Number(state),
    lv: Number(lv),
    isXZtag: assists === '1',
  };
}

/** The player himself as a member of the room. */
export const ownEntryIn = (room: InstanceDWRoomData | null): InstanceDWRoomPlayerData | undefined =>
  room?.aryPlayer.find(({ playerUID }) => playerUID === CharData.playerUid);

/** Whether the player is the leader of the room. */
export const isLeader = (room: InstanceDWRoomData | null): boolean =>
  room?.aryPlayer[0]?.playerUID === CharData.playerUid;

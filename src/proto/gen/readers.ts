// Written by `npm run proto` from src/proto/schema.
import { bool, double, float, int32, int64, more, playerText, stop, tag, text, uint32, uint64, type Reader } from '../wire';

/** Types of which there may be many in one message. */
export const READERS: Record<string, Reader> = {
  'ProtoActivity.ActArenaAtkGroupC': function (end, depth, rest) {
    // The list is made before the first tag is read, so a message without entries still ends up
    // with an empty list and the push below has something to push to. The readers are plain
    // functions rather than arrows because they fill `this`, the object the caller binds; an arrow
    // function would have no `this` of its own.
    this.infos = [];
    // A tag is the field number times 8 plus the wire type: 8 is field 1 as a varint, 42 is field
    // 5 with a byte length in front. The loop runs until tag(end) gives 0 or another falsy value.
    // The switch is the whole body of the loop, so a break below leaves only the switch and the
    // next tag is read.
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 16: this.teamId = uint32(end); break;
      case 24: this.heroTid = uint32(end); break;
      case 32: this.state = uint32(end); break;
      // A repeated string comes with one tag per entry, so each 42 adds exactly one string and the
      // list keeps the order of the bytes. Three entries mean that this case runs three times.
      case 42: this.infos.push(text(end)); break;
      // Tags without a case end here. The tag is already consumed at this point, so it has to be
      // handed over together with the object; if the value behind it were left unread, the loop
      // would take the value's bytes for the next tag. The depth is passed on unchanged, as these
      // readers do no counting themselves.
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.ActArenaLogC': function (end, depth, rest) {
    // Nothing is set up before this loop because the message has no list or map. A scalar whose
    // tag does not come is not assigned here, so the object keeps what it already had, be it an
    // own property or one from its prototype.
    for (let t; (t = tag(end)); ) switch (t) {
      // The break is essential in each case. Without it control would run on into the case below,
      // which would read a text from bytes that belong to the next tag, and the rest of the
      // message would be out of step.
      case 8: this.landId = uint32(end); break;
      case 18: this.params = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.ActArenaMyGroupC': function (end, depth, rest) {
    this.times = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.teamId = uint32(end); break;
      // Packed numbers share one tag and one byte length. stop(end) runs once and gives the limit
      // of the block; more(last) is tested before each number, so an empty block adds nothing. The
      // values are read against `last`, not `end`, to stay inside the block. The final break
      // belongs to the switch, since the inner loop's body is only the push.
      case 18: for (const last = stop(end); more(last); ) this.times.push(uint64(last)); break;
      case 26: this.teamstr = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.ActArenaRankC': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.rank = uint32(end); break;
      case 16: this.point = uint32(end); break;
      // Names go through playerText while texts such as teamstr above go through text. Both have
      // wire type 2, so the tag does not show which one is meant: 26 is field 3 with a length
      // either way. Changing one for the other would not be noticed by the switch.
      case 26: this.name = playerText(end); break;
      case 32: this.playerUid = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.ActArenaTargetC': function (end, depth, rest) {
    // The cases stand in field order, but the bytes need not. Each tag picks its own case, so 80
    // may come before 10 and lv is then set before target. If a scalar's tag comes twice, the
    // second assignment replaces the first.
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.target = text(end); break;
      case 16: this.playerUid = uint64(end); break;
      case 24: this.teamId = uint32(end); break;
      case 34: this.name = playerText(end); break;
      case 40: this.heroTid = uint32(end); break;
      case 50: this.hps = text(end); break;
      // The width of the reader matters: uint32 ends at 4294967295, so a time that may be larger
      // needs uint64, while the count in the next field does with uint32. The tag gives no hint,
      // because both are varints with wire type 0.
      case 56: this.winTime = uint64(end); break;
      case 64: this.winCount = uint32(end); break;
      case 72: this.gs = uint64(end); break;
      case 80: this.lv = uint32(end); break;
      case 90: this.factionPre = text(end); break;
      case 98: this.factionName = playerText(end); break;
      // The highest field here is 13, as 13 * 8 + 2 = 106. Tags up to 127 fit in one byte of a
      // varint; from field 16 on, the smallest tag is 128 and takes two bytes. The case labels
      // compare with the decoded number, so this makes no difference to the switch.
      case 106: this.info = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.ActivityBaseInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.activityId = int32(end); break;
      case 16: this.planid = uint32(end); break;
      // The three times of this message are signed 64-bit values, while EpicTask reads its start
      // and end with uint64. Signed and unsigned varints have the same wire type, so a wrong
      // choice would still match the tag 24 and only show in values that use the top bit.
      case 24: this.startTime = int64(end); break;
      case 32: this.endTime = int64(end); break;
      case 40: this.status = uint32(end); break;
      case 48: this.showTime = int64(end); break;
      // A nested message is read by rest.inner, which gets the field number and not the tag: 58 =
      // 7 * 8 + 2, hence 7. Neither a type name nor `this` is passed, so the `rest` given to this
      // reader must be the one that belongs to this message. When 58 is absent, resultInfo is not
      // assigned and callers have to allow for that.
      case 58: this.resultInfo = rest.inner(7, end, depth); break;
      case 66: this.selfInfo = rest.inner(8, end, depth); break;
      case 72: this.index = uint32(end); break;
      case 80: this.defineId = uint32(end); break;
      case 88: this.isGm = bool(end); break;
      case 96: this.worldLv = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.ActivityGmReward': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.id = uint32(end); break;
      case 16: this.aim = uint32(end); break;
      // Both prices are strings. Code that compares or adds them has to convert them first: as
      // strings, "9" sorts after "10", and "9" + "10" is "910".
      case 26: this.oldPrice = text(end); break;
      case 34: this.price = text(end); break;
      case 42: this.rewards = text(end); break;
      case 48: this.limit = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.ActivityProcInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      // The progress and its total are strings, while the two fields after them are numbers. They
      // cannot be compared with a numeric counter by === without a conversion.
      case 10: this.proc = text(end); break;
      case 18: this.totalproc = text(end); break;
      case 24: this.status = uint32(end); break;
      case 32: this.leftnum = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.ActivityResultInfo': function (end, depth, rest) {
    // The array and object literals are evaluated on each call, so two messages never share a
    // container. Moving them out of the function, for example to a shared default, would make
    // entries of one message appear in another.
    this.record = [];
    this.payPlayers = [];
    // No case below fills this object, nor templateRankMap, resultRecord or missionRecords. Their
    // entries can only arrive through rest.other, which is why it is given `this`. With no entries
    // the empty object remains, so reading a key gives undefined instead of failing.
    this.otherInfo = {};
    this.templateRankMap = {};
    this.factionScore = [];
    this.resultRecord = {};
    this.stoleRecord = [];
    this.missionRecords = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.record.push(text(end)); break;
      // Only the packed form has a case: 18 is field 2 with a length. The same field sent as
      // single varints would carry the tag 16, which falls to rest.other. Several packed blocks
      // are appended one after another, since the list is made once before the loop.
      case 18: for (const last = stop(end); more(last); ) this.payPlayers.push(uint32(last)); break;
      // Field 5 is a repeated message: 42 = 5 * 8 + 2. Each occurrence has its own tag and length,
      // so each run of this case reads one nested object and appends it. The number given to
      // rest.inner must be changed together with the case label.
      case 42: this.factionScore.push(rest.inner(5, end, depth)); break;
      case 58: this.stoleRecord.push(text(end)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.ActivitySelfInfo': function (end, depth, rest) {
    // The message has six containers but only selfRecord and replaceStr have a case, for fields 3
    // and 5. The four objects get what they hold through the default branch, so a short switch
    // does not mean that those properties stay empty.
    this.detailInfos = {};
    this.otherInfo = {};
    this.selfRecord = [];
    this.gmRewards = {};
    this.replaceStr = [];
    this.tempStr = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 26: for (const last = stop(end); more(last); ) this.selfRecord.push(uint32(last)); break;
      case 42: this.replaceStr.push(text(end)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.CoupleMission': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.id = uint32(end); break;
      // Here field 2 is the state and field 3 the number reached. ProtoFaction.LvMission has them
      // the other way round, 16 for reachNum and 24 for state. Both are varints, so a case copied
      // from one reader to the other would swap the values without any failure.
      case 16: this.state = uint32(end); break;
      case 24: this.reachNum = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.EpicTask': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.tp = uint32(end); break;
      case 16: this.start = uint64(end); break;
      // `this.end` is a property of the message and has nothing to do with the parameter `end`,
      // the limit up to which bytes are read. The assignment leaves the parameter as it was, so
      // the loop condition still works after this case.
      case 24: this.end = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.FactionScore': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.factionId = uint32(end); break;
      case 16: this.score = uint64(end); break;
      case 24: this.ts = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.PayGiftGroup': function (end, depth, rest) {
    this.infos = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.id = uint32(end); break;
      // The start is read as an unsigned 32-bit number here, whereas ActivityBaseInfo reads its
      // startTime as a signed 64-bit one. A helper that takes both must not rely on one common
      // range.
      case 16: this.startTime = uint32(end); break;
      case 24: this.times = uint32(end); break;
      case 32: this.uid = uint32(end); break;
      case 42: this.infos.push(rest.inner(5, end, depth)); break;
      // A bool travels as a varint, so its tag looks like that of a number: 48 = 6 * 8 + 0. Only
      // the choice of bool(end) makes the property a boolean.
      case 48: this.isFirst = bool(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.PayGiftGroupInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.id = uint32(end); break;
      case 16: this.state = uint32(end); break;
      case 24: this.uid = uint32(end); break;
      case 34: this.extraItem = text(end); break;
      case 40: this.planid = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.RecruitSubscribe': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.type = uint32(end); break;
      // `open` and `receive` are read as numbers although their names sound like flags. A test
      // such as `open === true` would therefore never hold; the value has to be compared with a
      // number.
      case 16: this.open = uint32(end); break;
      case 24: this.receive = uint32(end); break;
      case 32: this.surplusDay = uint32(end); break;
      case 40: this.invalidTime = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.ResourceRecovery': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.functionId = uint32(end); break;
      case 18: this.resources = text(end); break;
      case 24: this.state = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.ResultRecord': function (end, depth, rest) {
    // Of the two containers only templateRank has a case, under field 2. The object otherInfo can
    // gain entries only through the default branch.
    this.otherInfo = {};
    this.templateRank = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 18: this.templateRank.push(rest.inner(2, end, depth)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.TemplateRank': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.rank = uint32(end); break;
      case 16: this.playerUid = uint64(end); break;
      // The icon is a number here, while the TemplateRank of ProtoCrossRank reads a string under
      // its icon, with tag 26. The two types share their short name but not their layout, which is
      // why the keys of the table carry the package in front.
      case 24: this.icon = uint32(end); break;
      case 34: this.param = text(end); break;
      case 42: this.addData = text(end); break;
      case 48: this.ch = uint32(end); break;
      case 58: this.headFrame = text(end); break;
      case 64: this.lv = uint32(end); break;
      case 72: this.serverId = uint32(end); break;
      case 82: this.kxBlue = text(end); break;
      case 90: this.param1 = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoActivity.TemplateRanks': function (end, depth, rest) {
    this.templateRank = [];
    for (let t; (t = tag(end)); ) switch (t) {
      // Fields 1 and 2 are both nested messages, yet one is a list and the other a single object.
      // templateRank exists even when no 10 arrives, but `own` is assigned only when an 18 does,
      // so it needs a check before use.
      case 10: this.templateRank.push(rest.inner(1, end, depth)); break;
      case 18: this.own = rest.inner(2, end, depth); break;
      case 24: this.type = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoAuction.AuctionInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.auctionUid = uint64(end); break;
      case 16: this.auctionId = uint32(end); break;
      case 24: this.auctionPlayerUid = uint64(end); break;
      // Price is field 4 in this message and field 3 in PlayerAuctionInfo, where its tag is 24.
      // The auction status moves likewise, from 40 here to 32 there. In PlayerAuctionInfo the tag
      // 32 thus means the status and here the price.
      case 32: this.price = uint32(end); break;
      case 40: this.auctionStatus = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoAuction.PlayerAuctionInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerAuctionUid = uint64(end); break;
      case 16: this.auctionId = uint32(end); break;
      case 24: this.price = uint32(end); break;
      case 32: this.auctionStatus = uint64(end); break;
      case 40: this.auctionEndTime = uint64(end); break;
      case 48: this.receiveAuctionStatus = uint64(end); break;
      case 56: this.auctionType = uint32(end); break;
      case 66: this.auctionItemStr = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoBarracks.ArmyStunt': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.type = uint32(end); break;
      case 16: this.site = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoBarracks.SoldierInfo': function (end, depth, rest) {
    // Six containers are made here, four lists with a case of their own and two objects, prop and
    // propS, that only the default branch can fill. The lists propvalue and propsvalue are
    // separate properties from the objects with the similar names and do not fill them.
    this.skills = [];
    this.prop = {};
    this.propS = {};
    this.propvalue = [];
    this.propsvalue = [];
    this.armyStunt = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.soldierId = uint32(end); break;
      case 16: this.lv = uint32(end); break;
      case 24: this.soldierExp = uint32(end); break;
      case 34: for (const last = stop(end); more(last); ) this.skills.push(uint32(last)); break;
      case 40: this.patk = uint32(end); break;
      case 48: this.pdef = uint32(end); break;
      case 56: this.php = uint32(end); break;
      // The tag is 8 * 8 + 5 = 69: wire type 5 is a fixed block of four bytes, which a float
      // needs. A varint reader here would stop at the wrong byte and put the rest of the message
      // out of step. A float has about seven significant digits, so equality tests on it are
      // fragile.
      case 69: this.phit = float(end); break;
      case 77: this.pcrit = float(end); break;
      case 80: this.star = uint32(end); break;
      case 88: this.refExp = uint32(end); break;
      case 96: this.refLv = uint32(end); break;
      case 104: this.ithero = uint64(end); break;
      case 112: this.sk = uint32(end); break;
      case 120: this.power = uint32(end); break;
      // The labels jump from 120 to 144, that is from field 15 to field 18. Fields 16, 17 and 24
      // have no case in this reader; should their tags arrive, they take the default branch like
      // an unknown number.
      case 144: this.soldierUid = uint64(end); break;
      case 154: this.soldierStatus = text(end); break;
      // The two packed lists differ in width: propvalue is read with uint64 and propsvalue, one
      // line below, with uint32. In ProtoHero.HeroInfo both lists use uint64, so the cases are not
      // interchangeable between the two types.
      case 162: for (const last = stop(end); more(last); ) this.propvalue.push(uint64(last)); break;
      case 170: for (const last = stop(end); more(last); ) this.propsvalue.push(uint32(last)); break;
      case 176: this.wakenId = uint32(end); break;
      // 186 = 23 * 8 + 2, and 23 is what rest.inner receives. Each such tag appends one object, in
      // the order sent.
      case 186: this.armyStunt.push(rest.inner(23, end, depth)); break;
      case 202: this.phantomBodyInfo = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoBuff.Buff': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.id = uint32(end); break;
      // This end time is a signed 32-bit number, so it can be negative and cannot exceed
      // 2147483647. Many other times in the table are read with uint64.
      case 16: this.endTime = int32(end); break;
      case 26: this.heroUidStr = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoBuff.BuffList': function (end, depth, rest) {
    this.buff = [];
    for (let t; (t = tag(end)); ) switch (t) {
      // The message is a mere wrapper around a list. Callers can loop over `buff` without a check,
      // as it is an empty list when the message has no bytes.
      case 10: this.buff.push(rest.inner(1, end, depth)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.ArenaRankUser': function (end, depth, rest) {
    this.heroInfo = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 16: this.ranking = uint32(end); break;
      case 26: this.name = playerText(end); break;
      case 32: this.power = uint64(end); break;
      case 40: this.icon = uint32(end); break;
      case 50: this.headFrame = text(end); break;
      case 58: this.heroInfo.push(rest.inner(7, end, depth)); break;
      case 64: this.level = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.ArenaWarReport': function (end, depth, rest) {
    // Fields 1 to 8 match those of TowerWarReport, but from there on the two part: 72 is
    // battleType here and the icon there, where battleType has the tag 104. Both values under 72
    // are uint32, so a mix-up would go unnoticed.
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.reUid = uint32(end); break;
      case 18: this.oppositeName = playerText(end); break;
      case 24: this.lv = uint32(end); break;
      case 34: this.challengeValid = text(end); break;
      case 42: this.winValid = text(end); break;
      // The change is read with int32 because a difference can lie below zero. With uint32 a
      // negative change would turn into a large positive number.
      case 48: this.rankChange = int32(end); break;
      case 56: this.battTime = uint64(end); break;
      case 64: this.reportId = uint32(end); break;
      case 72: this.battleType = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.CampaignBatBase': function (end, depth, rest) {
    this.skills = {};
    this.intMap = {};
    // Only idStr has a case. The objects skills and intMap are set up above so that the default
    // branch, which receives `this`, finds them in place and a message without entries leaves them
    // empty.
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.idStr = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.CampaignBatBaseInfo': function (end, depth, rest) {
    this.baseMap = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.icon = uint32(end); break;
      case 16: this.zhanguLv = uint32(end); break;
      case 24: this.dmgRate = uint32(end); break;
      case 32: this.isPlayer = uint32(end); break;
      case 40: this.boomLv = uint32(end); break;
      case 48: this.playerUid = uint64(end); break;
      case 56: this.cardshow = uint32(end); break;
      // The label after 56 is 74, field 9, so field 8 has no case. The wire type changes as well:
      // 74 ends in 2 because speProps is a string, while the numbers around it have tags divisible
      // by 8.
      case 74: this.speProps = text(end); break;
      case 80: this.armyNum = uint32(end); break;
      case 88: this.homeLv = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.CampaignHeroAndArmyInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      // heroInfo is one object in this message. In ArenaRankUser, RefreshUser and TowerForeverObj
      // the property of the same name is a list, so code for those types cannot be used on this
      // one. Without the tag 10 nothing is assigned at all.
      case 10: this.heroInfo = rest.inner(1, end, depth); break;
      case 18: this.armyInfo = rest.inner(2, end, depth); break;
      case 24: this.pos = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.ClassicInstanceChapter': function (end, depth, rest) {
    this.heros = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.id = uint32(end); break;
      case 16: this.open = uint32(end); break;
      case 24: this.pass = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.DefenseHero': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.heroUid = uint64(end); break;
      case 16: this.heroId = uint64(end); break;
      // 25 is 3 * 8 + 1: wire type 1 means a fixed block of eight bytes, which holds a double. The
      // same goes for 33 and for 65, which is field 8. Hit points here may thus have a fractional
      // part, unlike the uint32 values around them.
      case 25: this.hp = double(end); break;
      case 33: this.mp = double(end); break;
      case 40: this.star = uint32(end); break;
      case 48: this.level = uint32(end); break;
      case 56: this.soldierUid = uint64(end); break;
      case 65: this.soldierHp = double(end); break;
      case 72: this.soldierId = uint64(end); break;
      case 80: this.heroQuality = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.EndlessPassInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 18: this.name = playerText(end); break;
      case 24: this.icon = int32(end); break;
      case 32: this.nowPass = int32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.EndlessRankUser': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.ranking = uint32(end); break;
      case 18: this.name = playerText(end); break;
      // Apart from the name of this property, the layout up to field 7 is that of FbWestRankUser,
      // which stores field 3 as hstar and adds kxBlue under 66. Code that ranks both kinds has to
      // pick the property by type.
      case 24: this.highPass = int32(end); break;
      case 32: this.icon = int32(end); break;
      case 40: this.playerUid = uint64(end); break;
      case 50: this.armyName = text(end); break;
      case 58: this.headFrame = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.ExpeditionSweepReward': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.passId = uint32(end); break;
      case 18: this.dropStr = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.FbWest': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.id = uint32(end); break;
      case 18: this.str = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.FbWestRankUser': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.ranking = uint32(end); break;
      case 18: this.name = playerText(end); break;
      case 24: this.hstar = int32(end); break;
      case 32: this.icon = int32(end); break;
      case 40: this.playerUid = uint64(end); break;
      case 50: this.armyName = text(end); break;
      case 58: this.headFrame = text(end); break;
      case 66: this.kxBlue = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.HeroBattleInfo': function (end, depth, rest) {
    // The three objects have no case below. They are made first because the switch may hand over
    // an entry for one of them on the very first tag; the order of tags in the bytes is not fixed.
    this.skill = {};
    this.props = {};
    this.battleBaseProps = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.heroUid = uint64(end); break;
      case 16: this.defId = uint32(end); break;
      case 24: this.lv = uint32(end); break;
      case 32: this.star = uint32(end); break;
      case 40: this.rank = uint32(end); break;
      case 48: this.talent = uint32(end); break;
      // The field numbers go from 6 to 9, that is from tag 48 to tag 72. Fields 7 and 8 have no
      // case and would be handled by the default branch.
      case 72: this.avgSkLv = uint32(end); break;
      case 80: this.power = uint64(end); break;
      case 90: this.name = playerText(end); break;
      case 96: this.isChief = uint32(end); break;
      case 104: this.qua = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.HeroExpeditionIn': function (end, depth, rest) {
    this.defense = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.level = uint32(end); break;
      case 18: this.name = playerText(end); break;
      // Each 26 adds one nested object. The list is named `defense`, but the other fields of the
      // message, such as level and status, are plain scalars of the message itself and not of the
      // entries.
      case 26: this.defense.push(rest.inner(3, end, depth)); break;
      case 32: this.status = uint32(end); break;
      case 40: this.passId = uint32(end); break;
      case 48: this.power = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.HeroInfo': function (end, depth, rest) {
    // Four readers in this table have the short name HeroInfo, each with another layout. Here `id`
    // is field 1 and `uid` field 6; in ProtoWorldBoss the first two fields are uid and id. The
    // package in the key is what keeps them apart.
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.id = uint32(end); break;
      case 16: this.level = uint32(end); break;
      case 24: this.soldierId = uint32(end); break;
      case 32: this.star = uint32(end); break;
      case 40: this.index = uint32(end); break;
      case 48: this.uid = uint64(end); break;
      case 56: this.heroQuality = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.HeroOneTrials': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.id = uint32(end); break;
      case 16: this.star = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.PeakWarReport': function (end, depth, rest) {
    this.attackHeroInfo = [];
    this.defenseHeroInfo = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.attackName = playerText(end); break;
      case 18: this.defenseName = playerText(end); break;
      // A boolean, not a number as the results in some other reports are. If the tag 24 is absent,
      // no false is assigned here; the property is then whatever the object had before.
      case 24: this.result = bool(end); break;
      case 32: this.reportId = uint32(end); break;
      // Attackers and defenders are kept in two lists, filled from fields 5 and 6. The calls
      // differ only in that number, 42 giving 5 and 50 giving 6, so it has to be kept in step with
      // both the label and the list.
      case 42: this.attackHeroInfo.push(rest.inner(5, end, depth)); break;
      case 50: this.defenseHeroInfo.push(rest.inner(6, end, depth)); break;
      case 56: this.attackPower = uint64(end); break;
      case 64: this.defensePower = uint64(end); break;
      case 72: this.battTime = uint64(end); break;
      case 80: this.attackRanking = uint64(end); break;
      case 88: this.defenseRanking = uint64(end); break;
      case 96: this.attackPlayerUid = uint64(end); break;
      case 104: this.defensePlayerUid = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.PeakWarReportList': function (end, depth, rest) {
    this.peakWarReports = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.peakWarReports.push(rest.inner(1, end, depth)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.RefreshUser': function (end, depth, rest) {
    this.heroInfo = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 16: this.ranking = uint32(end); break;
      case 26: this.name = playerText(end); break;
      // Field 4 is the level here and the power sits in field 6. In ArenaRankUser field 4 is the
      // power and field 8 the level, although playerUid, ranking and name have the same tags in
      // both.
      case 32: this.level = uint32(end); break;
      case 42: this.army = text(end); break;
      case 48: this.power = uint64(end); break;
      case 56: this.first = uint32(end); break;
      case 66: this.heroInfo.push(rest.inner(8, end, depth)); break;
      case 72: this.star = uint32(end); break;
      case 80: this.rank = uint32(end); break;
      case 90: this.headFrame = text(end); break;
      case 96: this.isMaster = bool(end); break;
      // The faction is read as a signed number in this message. CityPosUnit and ChatMessage read
      // their factionId with uint32, so only here can a negative value come out.
      case 104: this.factionId = int32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.TowerForeverObj': function (end, depth, rest) {
    this.heroInfo = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 16: this.ranking = uint32(end); break;
      case 26: this.name = playerText(end); break;
      case 32: this.power = uint64(end); break;
      case 40: this.icon = uint32(end); break;
      case 50: this.headFrame = text(end); break;
      case 58: this.heroInfo.push(rest.inner(7, end, depth)); break;
      // Up to this field the layout equals that of ArenaRankUser. After it the label 72, field 9,
      // is left out and the fields that only this type has begin at 80.
      case 64: this.level = uint32(end); break;
      case 80: this.first = uint32(end); break;
      case 88: this.layer = uint32(end); break;
      case 96: this.position = uint32(end); break;
      case 104: this.lastTime = uint64(end); break;
      case 112: this.index = uint64(end); break;
      case 122: this.heroStr = text(end); break;
      // From field 16 on, tags need two bytes: 130 = 16 * 8 + 2 is sent as the bytes 130 and 1.
      // The case label is the decoded value, so such fields are written like the others.
      case 130: this.brief = playerText(end); break;
      case 136: this.beforeLayer = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCampaign.TowerWarReport': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.reUid = uint32(end); break;
      case 18: this.oppositeName = playerText(end); break;
      case 24: this.lv = uint32(end); break;
      case 34: this.challengeValid = text(end); break;
      case 42: this.winValid = text(end); break;
      case 48: this.rankChange = int32(end); break;
      case 56: this.battTime = uint64(end); break;
      case 64: this.reportId = uint32(end); break;
      case 72: this.icon = uint32(end); break;
      case 80: this.layer = uint32(end); break;
      case 88: this.index = uint64(end); break;
      case 98: this.brief = playerText(end); break;
      case 104: this.battleType = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoChat.ChatContact': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.receiverUid = uint64(end); break;
      case 16: this.icon = uint32(end); break;
      case 24: this.vipLv = uint32(end); break;
      case 34: this.name = playerText(end); break;
      case 40: this.lastContactTime = uint64(end); break;
      // The label 56 follows 40, so field 6 has no case. The channel is field 7 here but field 1
      // in ChatMessage, where 56 stands for the faction's id.
      case 56: this.channelId = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoChat.ChatMessage': function (end, depth, rest) {
    this.params = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.channelId = uint32(end); break;
      case 16: this.messageId = uint64(end); break;
      case 24: this.timestamp = uint64(end); break;
      // The icon is a string in a chat message and a number in ChatContact, which reads it with
      // uint32 under tag 16. A view that shows both must cope with both types.
      case 34: this.icon = text(end); break;
      case 40: this.vipLv = int32(end); break;
      case 50: this.factionName = playerText(end); break;
      case 56: this.factionId = uint32(end); break;
      case 64: this.factionJob = uint32(end); break;
      case 74: this.name = playerText(end); break;
      case 80: this.playerUid = uint64(end); break;
      // `this.text` is a property and does not hide the imported function `text`, which the cases
      // below still call. The value itself is read with playerText, as are the sender's and the
      // faction's names.
      case 90: this.text = playerText(end); break;
      case 96: this.lineId = uint32(end); break;
      case 104: this.lineType = uint32(end); break;
      case 114: this.lineValue = text(end); break;
      // Field 15, which would have the tags 120 or 122, has no case; the labels go from 114 to
      // 128. 128 = 16 * 8 is the first tag that takes two bytes.
      case 128: this.receiverUid = uint64(end); break;
      case 136: this.factionIconId = uint32(end); break;
      case 146: this.factionIconName = playerText(end); break;
      // One tag per entry: strings have no packed form, so each 154, which is 19 * 8 + 2, appends
      // a single value. The entries are read with playerText, unlike lineValue above, which uses
      // text.
      case 154: this.params.push(playerText(end)); break;
      case 160: this.channelType = uint32(end); break;
      case 170: this.factionIconStr = text(end); break;
      case 178: this.kxBlue = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoChat.ChatPushNotice': function (end, depth, rest) {
    this.textParams = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.noticeId = uint32(end); break;
      // The single noticeParam and the list textParams are separate fields, 2 and 3, and both are
      // read with playerText. Only the list is sure to exist after reading.
      case 18: this.noticeParam = playerText(end); break;
      case 26: this.textParams.push(playerText(end)); break;
      case 32: this.noticeTime = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCityPos.CityPosInfo': function (end, depth, rest) {
    this.units = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.cityId = uint32(end); break;
      case 16: this.grace = uint32(end); break;
      // 26 = 3 * 8 + 2, so field 3 is a repeated message. `units` is a list here, whereas in
      // ProtoCityWar.AutoChangeCity the property of that name is an object with keys.
      case 26: this.units.push(rest.inner(3, end, depth)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCityPos.CityPosUnit': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 16: this.power = uint64(end); break;
      case 24: this.ownTime = uint64(end); break;
      case 32: this.changeTime = uint64(end); break;
      // Values about several heroes arrive in one string, not in a list. This reader does not
      // split it, so a caller has to parse it and should be ready for the property to be missing.
      case 42: this.heroHpStr = text(end); break;
      case 50: this.initHeroStr = text(end); break;
      case 58: this.name = playerText(end); break;
      case 66: this.buffStr = text(end); break;
      case 74: this.iconStr = text(end); break;
      case 80: this.fake = uint32(end); break;
      case 88: this.pl = uint32(end); break;
      case 96: this.rate = uint32(end); break;
      case 104: this.factionId = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCityWar.AutoChangeCity': function (end, depth, rest) {
    this.units = {};
    // The only branch is the default one, because `units` is an object and no scalar exists. The
    // loop is still needed: each tag must be taken and passed on so that reading ends exactly at
    // the limit of the message.
    for (let t; (t = tag(end)); ) switch (t) {
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCityWar.AutoChangeUnit': function (end, depth, rest) {
    this.addIds = [];
    this.delIds = [];
    for (let t; (t = tag(end)); ) switch (t) {
      // The ids are strings. A search with a number, such as addIds.includes(5), finds nothing
      // even if the list holds "5"; convert one side first.
      case 10: this.addIds.push(text(end)); break;
      case 18: this.delIds.push(text(end)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCityWar.CityPlayerDispatchGroup': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.cityId = uint32(end); break;
      case 16: this.warType = uint32(end); break;
      case 26: this.heroStr = text(end); break;
      case 32: this.groupUid = uint32(end); break;
      case 40: this.isDead = bool(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCityWar.CityTech': function (end, depth, rest) {
    // Four of the five properties are objects that the default branch fills. The only case is 34,
    // field 4 with a length, for prop, which is a plain string and not an object as in
    // SoldierInfo.
    this.pubUseInfo = {};
    this.selfUseInfo = {};
    this.selfName = {};
    this.strMap = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 34: this.prop = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCityWar.CityWarAct': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 18: this.name = playerText(end); break;
      case 24: this.joinRound = uint32(end); break;
      case 32: this.totalGold = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCityWar.CityWarAtkNpcInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 18: this.playerName = playerText(end); break;
      case 26: this.icon = text(end); break;
      case 32: this.killNum = uint32(end); break;
      // The last time is a 32-bit number here and a 64-bit one in ProtoCampaign.TowerForeverObj.
      // Its upper bound is thus 4294967295.
      case 40: this.lastTime = uint32(end); break;
      case 50: this.kxBlue = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoClash.ClashOneReport': function (end, depth, rest) {
    this.atkHeroInfo = [];
    this.defHeroInfo = [];
    for (let t; (t = tag(end)); ) switch (t) {
      // The first label is 26, so fields 1 and 2 have no case. The report's id is a string in this
      // type, while PeakWarReport and ArenaWarReport read theirs with uint32; ids from the two
      // kinds are never equal under ===.
      case 26: this.reportId = text(end); break;
      // This value is a number, whereas ArenaWarReport and TowerWarReport read winValid with text.
      // A check written for one kind of report does not carry over to the other.
      case 32: this.winValid = uint32(end); break;
      case 40: this.battleIndex = uint32(end); break;
      case 50: this.atkHeroInfo.push(rest.inner(6, end, depth)); break;
      case 58: this.defHeroInfo.push(rest.inner(7, end, depth)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoClash.ClashReport': function (end, depth, rest) {
    this.reports = [];
    for (let t; (t = tag(end)); ) switch (t) {
      // Several nested reports are gathered in one list; each may have its own lists of heroes.
      // Time, integral and name belong to the outer message and are stored once.
      case 10: this.reports.push(rest.inner(1, end, depth)); break;
      case 16: this.battleTime = uint64(end); break;
      // int32 lets the value go below zero. It is the only signed field of this message; the flags
      // and ids around it are unsigned.
      case 24: this.integral = int32(end); break;
      case 34: this.name = playerText(end); break;
      case 40: this.isAtk = uint32(end); break;
      case 48: this.uid = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoClash.EmbattleHeroInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.heroId = uint32(end); break;
      case 16: this.lv = uint32(end); break;
      case 24: this.star = uint32(end); break;
      case 32: this.heroQuality = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoClash.EmbattleInfo': function (end, depth, rest) {
    this.info = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.info.push(rest.inner(1, end, depth)); break;
      // A uint64, while the fields of EmbattleHeroInfo are all uint32. As a varint it takes only
      // as many bytes as the value needs: 100 takes one byte, 300 takes two.
      case 16: this.power = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoClash.RankInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.icon = text(end); break;
      case 18: this.name = playerText(end); break;
      case 26: this.brief = playerText(end); break;
      case 32: this.score = uint32(end); break;
      case 40: this.playerUid = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCrossFactionKing.CrossKwSeasonGameLog': function (end, depth, rest) {
    // There is neither a case nor a container. The loop remains because a message may still carry
    // tags, and each must be passed on and its value consumed before the next is read.
    for (let t; (t = tag(end)); ) switch (t) {
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCrossFactionKing.FactionGroupInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.factionUid = int32(end); break;
      case 16: this.baseRank = uint32(end); break;
      case 24: this.basePower = uint64(end); break;
      case 32: this.groupId = uint32(end); break;
      case 40: this.stage = uint32(end); break;
      case 48: this.score = uint32(end); break;
      case 56: this.lastRank = uint32(end); break;
      case 64: this.baseCity = uint32(end); break;
      case 72: this.serverId = uint32(end); break;
      // This field sets the type apart from ProtoFactionKing.FactionGroupInfo. The nine fields
      // before it have the same tags and readers there, but 80 has no case in that one.
      case 80: this.areaId = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCrossFactionKing.FactionKingWarList': function (end, depth, rest) {
    this.groupInfo = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.groupInfo.push(rest.inner(1, end, depth)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCrossFactionKing.FogInfo': function (end, depth, rest) {
    this.x = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.y = uint32(end); break;
      // The length in front of a packed block counts bytes, not values. The bytes 18, 3, 1, 2, 5
      // give [1, 2, 5], while 18, 2, 172, 2 give just [300], as 300 takes two bytes. That is why
      // the loop asks for a limit and not for a count.
      case 18: for (const last = stop(end); more(last); ) this.x.push(uint32(last)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCrossFactionKing.MarchInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.name = playerText(end); break;
      case 18: this.heroUidStr = text(end); break;
      case 24: this.createTime = uint32(end); break;
      case 34: this.marchRouteViewStr = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCrossFactionKing.PlayerScoreInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 18: this.playerName = playerText(end); break;
      case 24: this.groupId = uint32(end); break;
      // The faction is signed here and unsigned in PointOfDepartureInfo of the same package, which
      // uses uint32. Up to 2147483647 both give the same number; they part only where the sign bit
      // is set.
      case 32: this.factionUid = int32(end); break;
      case 40: this.ownScore = uint32(end); break;
      case 48: this.holyGrailScore = uint32(end); break;
      case 56: this.battleScore = uint32(end); break;
      case 64: this.collectScore = uint32(end); break;
      case 72: this.hunterScore = uint32(end); break;
      case 80: this.boxNum = uint32(end); break;
      case 88: this.awardId = uint32(end); break;
      case 96: this.icon = uint32(end); break;
      case 104: this.serverId = uint32(end); break;
      case 112: this.scoreTime = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCrossFactionKing.PointOfDepartureInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.areaId = uint32(end); break;
      case 16: this.factionUid = uint32(end); break;
      case 24: this.fogStatus = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCrossFactionKing.ScoreGroup': function (end, depth, rest) {
    this.scoreData = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.scoreData.push(rest.inner(1, end, depth)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCrossFactionKing.ScoreRound': function (end, depth, rest) {
    // groupData is an object, not a list, and is filled through the default branch. ScoreGroup
    // above it has a list with a case of its own, so the two must be walked in different ways.
    this.groupData = {};
    for (let t; (t = tag(end)); ) switch (t) {
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoCrossRank.TemplateRank': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.rank = uint32(end); break;
      case 16: this.playerUid = uint64(end); break;
      case 26: this.icon = text(end); break;
      case 32: this.ch = uint32(end); break;
      case 40: this.value = uint64(end); break;
      case 50: this.name = playerText(end); break;
      case 56: this.serverId = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoDianFeng.DianFengInfo': function (end, depth, rest) {
    // `data` is set up empty for the default branch. The three cases below cover only the scalars
    // with fields 1 to 3.
    this.data = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.heroDefId = uint32(end); break;
      case 16: this.state = uint32(end); break;
      case 24: this.checkPoint = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoDianFeng.DianFengRankData': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 18: this.playerName = playerText(end); break;
      case 24: this.starNum = uint32(end); break;
      case 32: this.rank = uint32(end); break;
      // A string, while ProtoFactionBoss.InjuryRankInfo reads its photo with uint32. The two
      // cannot be passed to the same lookup without a check of the type.
      case 42: this.photo = text(end); break;
      case 48: this.factionUid = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoEscort.EscortEventLog': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.languageId = uint32(end); break;
      case 16: this.battleResult = uint32(end); break;
      // The content is read with playerText although a languageId stands beside it. The reader
      // does not combine the two; that is left to whoever shows the entry.
      case 26: this.content = playerText(end); break;
      case 32: this.createTime = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoEscort.EscortMarchInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.escortUid = uint64(end); break;
      case 16: this.playerUid = uint64(end); break;
      case 26: this.playerName = playerText(end); break;
      case 32: this.factionUid = uint64(end); break;
      case 40: this.escortQuality = uint32(end); break;
      case 48: this.kidnapEscortNum = uint32(end); break;
      case 58: this.ownHeroIdsStr = text(end); break;
      case 64: this.power = uint64(end); break;
      // This time is signed, while rewardTime and createTime in the same message are unsigned. The
      // tag 72 would be the same for either kind, so the difference can be seen only in the
      // function called.
      case 72: this.estimateTime = int64(end); break;
      // 81 = 10 * 8 + 1 and, further down, 113 = 14 * 8 + 1: both rates are doubles in fixed
      // blocks of eight bytes. Changing such a field to an integer type would change its tag too,
      // to 80 and 112.
      case 81: this.rewardRate = double(end); break;
      case 88: this.rewardTime = uint64(end); break;
      case 98: this.rewardStr = text(end); break;
      case 104: this.createTime = uint64(end); break;
      case 113: this.timeRewardRate = double(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.ArmyHeroInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.heroDefId = uint32(end); break;
      case 16: this.heroLv = uint32(end); break;
      case 24: this.heroStar = uint32(end); break;
      case 32: this.heroRank = uint32(end); break;
      case 40: this.armyDefId = uint32(end); break;
      case 48: this.armyLv = uint32(end); break;
      case 56: this.armyStar = uint32(end); break;
      case 64: this.heroQuality = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.BarracksArmyInfo': function (end, depth, rest) {
    this.infos = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.armyUid = uint32(end); break;
      case 16: this.playerUid = uint64(end); break;
      case 24: this.playerPhoto = uint32(end); break;
      case 34: this.playerName = playerText(end); break;
      case 40: this.playerLv = uint32(end); break;
      case 48: this.maxPower = uint64(end); break;
      // One object per tag 58, read as field 7. The scalars before and after it describe the entry
      // as a whole, and groupUid comes as field 8 right after the list.
      case 58: this.infos.push(rest.inner(7, end, depth)); break;
      case 64: this.groupUid = uint32(end); break;
      case 74: this.titleStr = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.CityInfo': function (end, depth, rest) {
    this.propertySMap = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.cityId = uint32(end); break;
      case 16: this.cityStatus = uint32(end); break;
      case 24: this.endTime = uint32(end); break;
      case 32: this.itemId = uint32(end); break;
      case 40: this.itemNum = uint32(end); break;
      case 48: this.itemNextDrawTime = uint32(end); break;
      case 56: this.factionId = int32(end); break;
      // Fields 8 to 10 have no case: the labels go from 56 to 88. The object propertySMap above
      // has none either, so its entries depend on the default branch.
      case 88: this.fire = uint32(end); break;
      case 96: this.warType = uint32(end); break;
      case 104: this.atkRemain = uint32(end); break;
      case 114: this.atkName = playerText(end); break;
      case 120: this.atkIcon = int32(end); break;
      case 128: this.atkNpcId = uint32(end); break;
      case 136: this.armyNum = uint32(end); break;
      case 144: this.myType = uint32(end); break;
      case 152: this.defNum = uint32(end); break;
      case 160: this.cityLevel = uint32(end); break;
      // A single nested message under field 21, as 21 * 8 + 2 = 170. It is assigned only if it was
      // sent, so a city without one leaves the property untouched. A second one would replace the
      // first in this property.
      case 170: this.cityReset = rest.inner(21, end, depth); break;
      case 176: this.giveUpTime = uint32(end); break;
      case 186: this.resourceNums = text(end); break;
      // 202 is field 25; field 24, between this and the label 186, has no case. The string is
      // stored as it comes and is not taken apart here.
      case 202: this.crusadeTimeStr = text(end); break;
      case 210: this.autoPlayerStr = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.CityReset': function (end, depth, rest) {
    this.rewardUids = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.killPlayerUid = uint64(end); break;
      case 16: this.killFactionUid = uint32(end); break;
      // The ids are 64-bit numbers in a packed block. They have to be read with uint64, as
      // playerUid is elsewhere; uint32 could not represent the larger ones.
      case 26: for (const last = stop(end); more(last); ) this.rewardUids.push(uint64(last)); break;
      case 34: this.killName = playerText(end); break;
      case 42: this.icon = text(end); break;
      case 48: this.lastFactionUid = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.DailyMission': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.cityId = uint32(end); break;
      case 18: this.reward = text(end); break;
      case 24: this.state = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.FactionApplyMessage': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 16: this.playerHeadId = uint32(end); break;
      case 26: this.playerName = playerText(end); break;
      case 32: this.playerLv = uint32(end); break;
      case 40: this.playerMaxPower = uint64(end); break;
      case 50: this.titleStr = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.FactionCityWarRankInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.rank = uint32(end); break;
      case 16: this.playerUid = uint64(end); break;
      case 26: this.playerName = playerText(end); break;
      case 34: this.factionName = playerText(end); break;
      // The rank is field 1 in this message. MissionRankInfo has the same tags for playerUid,
      // playerName and factionName but no case for field 1, and stores 40 as a score instead of a
      // number of kills.
      case 40: this.killNum = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.FactionHelpInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.helpId = uint32(end); break;
      case 16: this.playerPhoto = uint32(end); break;
      case 26: this.playerName = playerText(end); break;
      case 32: this.buildId = uint32(end); break;
      case 40: this.techId = uint32(end); break;
      case 48: this.buildLv = uint32(end); break;
      case 56: this.reduceTime = uint32(end); break;
      case 66: this.titleStr = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.FactionListInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.factionUid = uint32(end); break;
      case 18: this.factionName = playerText(end); break;
      case 24: this.factionLv = uint32(end); break;
      case 34: this.leaderName = playerText(end); break;
      case 40: this.factionNum = uint32(end); break;
      case 48: this.applyOrNot = uint32(end); break;
      case 56: this.limitLv = uint32(end); break;
      case 64: this.limitPower = uint64(end); break;
      // The faction's icon appears both as a number here and as a string in iconStr, under 98. The
      // reader treats them as unrelated and does not derive one from the other.
      case 72: this.iconId = uint32(end); break;
      case 82: this.iconTitle = text(end); break;
      case 88: this.approve = uint32(end); break;
      case 98: this.iconStr = text(end); break;
      case 104: this.factionFame = uint32(end); break;
      case 114: this.kxBlue = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.FactionMemberMessage': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 18: this.playerName = playerText(end); break;
      case 24: this.playerPhoto = uint32(end); break;
      case 32: this.playerJob = uint32(end); break;
      case 40: this.playerLv = uint32(end); break;
      case 48: this.playerMaxPower = uint64(end); break;
      case 56: this.playerContribution = uint32(end); break;
      // 32 bits wide, as is the week's contribution below, while playerUid and playerMaxPower use
      // 64. The width must follow the schema, since the tag 64 would match in both cases.
      case 64: this.lastOperationTime = uint32(end); break;
      case 72: this.loginStatus = uint32(end); break;
      case 80: this.maxCityId = uint32(end); break;
      case 90: this.titleStr = text(end); break;
      case 96: this.playerJobType = uint32(end); break;
      case 104: this.playerJobSite = uint32(end); break;
      case 112: this.lastWeek = uint32(end); break;
      case 120: this.thisWeek = uint32(end); break;
      case 130: this.kxBlue = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.FactionSimpleInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.factionName = playerText(end); break;
      case 16: this.factionIconId = uint32(end); break;
      case 26: this.factionIconName = playerText(end); break;
      // The total power is signed here, whereas other messages read a power with uint64. A large
      // unsigned value would come out negative if it used the top bit.
      case 32: this.factionTotalPower = int64(end); break;
      case 42: this.factionFlag = text(end); break;
      case 48: this.king = bool(end); break;
      // The label after 48 is 64, so field 7 has no case. The leader's id and name come as two
      // fields of their own, 8 and 10 being apart because 72 is not used: 74 is field 9 with a
      // length.
      case 64: this.factionLeaderUid = uint64(end); break;
      case 74: this.factionLeaderName = playerText(end); break;
      case 80: this.serverId = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.FactionSkillInfo': function (end, depth, rest) {
    this.logs = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.skillId = uint32(end); break;
      case 16: this.skillLv = uint32(end); break;
      case 24: this.skillState = uint32(end); break;
      case 32: this.skillExp = uint32(end); break;
      // 50 is field 6; field 5 has no case. The log lines are read with playerText and appended
      // one per tag, so their order is that in which they were sent.
      case 50: this.logs.push(playerText(end)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.GiftInfo': function (end, depth, rest) {
    // The same three tags with the same meaning by name, type, id and num, are read by GiftItem,
    // ProtoHero.HeroReduceItem and ProtoMail.MailItem. They remain separate entries, so a change
    // to one does not reach the others.
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.type = uint32(end); break;
      case 16: this.id = uint32(end); break;
      case 24: this.num = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.GiftItem': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.type = uint32(end); break;
      case 16: this.id = uint32(end); break;
      case 24: this.num = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.GiftNewInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.uid = uint64(end); break;
      case 18: this.name = playerText(end); break;
      // The gift's id is a 64-bit number here, as is the uid in field 1. In GiftInfo the id is 32
      // bits wide, so the two are not read by the same function.
      case 24: this.giftId = uint64(end); break;
      case 32: this.giftNum = uint32(end); break;
      case 40: this.playerUid = uint64(end); break;
      case 48: this.time = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.HarvestInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.cityId = uint32(end); break;
      case 16: this.lastLevyTime = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.LvMission': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.id = uint32(end); break;
      // Field 2 holds the number reached and field 3 the state, the reverse of CoupleMission and
      // GuideMission, where 16 is the state.
      case 16: this.reachNum = uint64(end); break;
      case 24: this.state = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.MissionInfo': function (end, depth, rest) {
    this.cityIds = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.id = uint32(end); break;
      case 16: this.type = uint32(end); break;
      // The cities are strings, one tag each. ProtoGroups.AutoGroupCitySet has a list of the same
      // name made of packed numbers, so comparing an entry of one with an entry of the other needs
      // a conversion.
      case 26: this.cityIds.push(text(end)); break;
      case 34: this.reward = text(end); break;
      case 40: this.ratio = uint32(end); break;
      case 48: this.refreshTime = uint32(end); break;
      case 56: this.prestige = uint32(end); break;
      case 64: this.settlementTime = uint32(end); break;
      case 74: this.missionName = playerText(end); break;
      case 80: this.uid = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.MissionRankInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      // No case exists for field 1, and the switch begins with 16. Unlike FactionCityWarRankInfo,
      // this type does not get a `rank` from a case of its own.
      case 16: this.playerUid = uint64(end); break;
      case 26: this.playerName = playerText(end); break;
      case 34: this.factionName = playerText(end); break;
      case 40: this.playerScore = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.PersonMission': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.id = uint32(end); break;
      case 18: this.heroStr = text(end); break;
      case 24: this.finishTime = uint32(end); break;
      case 34: this.param = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFaction.PrestigeRank': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.icon = text(end); break;
      case 18: this.name = playerText(end); break;
      case 24: this.prestige = uint32(end); break;
      case 32: this.factionUid = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionBoss.BossInstanceData': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.instanceId = uint32(end); break;
      case 18: this.name = playerText(end); break;
      case 24: this.leader = uint32(end); break;
      case 34: this.dropItem = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionBoss.BossRankInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.instId = uint32(end); break;
      case 16: this.factionUid = uint32(end); break;
      case 26: this.name = playerText(end); break;
      // 33 = 4 * 8 + 1, a double in eight fixed bytes. It sits between strings and varints without
      // harm because each tag states how its value is laid out.
      case 33: this.ratio = double(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionBoss.InjuryRankInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.photo = uint32(end); break;
      case 18: this.playerName = playerText(end); break;
      case 24: this.playerUid = uint64(end); break;
      case 32: this.dayInjury = uint64(end); break;
      case 40: this.weekInjury = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionCrusadeCity.CrusadeCityBattleInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.crusadeCityUid = uint64(end); break;
      case 16: this.cityId = uint32(end); break;
      // The languageId takes field 3 here, which moves playerUid to 32 and playerName to 42. In
      // CrusadeCityBattleResultInfo and ResponseCrusadeInfo those two have the tags 24 and 34.
      case 24: this.languageId = uint32(end); break;
      case 32: this.playerUid = uint64(end); break;
      case 42: this.playerName = playerText(end); break;
      case 50: this.armyName = text(end); break;
      case 56: this.armyNum = uint32(end); break;
      case 64: this.battleTime = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionCrusadeCity.CrusadeCityBattleResultInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.crusadeCityUid = uint64(end); break;
      case 16: this.cityId = uint32(end); break;
      case 24: this.playerUid = uint64(end); break;
      case 34: this.playerName = playerText(end); break;
      case 40: this.killArmyNum = uint32(end); break;
      case 48: this.reviveTimes = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionCrusadeCity.CrusadeCityInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.crusadeCityUid = uint64(end); break;
      case 16: this.cityId = uint32(end); break;
      case 24: this.startTime = uint64(end); break;
      case 32: this.createTime = uint64(end); break;
      // The slogan goes through playerText, like the name under 98. The other ten fields are
      // varints, so each of their tags is divisible by 8.
      case 42: this.slogan = playerText(end); break;
      case 48: this.responseNum = uint32(end); break;
      case 56: this.responseStatus = uint32(end); break;
      case 64: this.crusadeResult = uint32(end); break;
      case 72: this.battleEndTime = uint64(end); break;
      case 80: this.callCollTime = uint64(end); break;
      case 88: this.factionJobId = uint32(end); break;
      case 98: this.playerName = playerText(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionCrusadeCity.ResponseCrusadeInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.crusadeCityUid = uint64(end); break;
      case 16: this.cityId = uint32(end); break;
      case 24: this.playerUid = uint64(end); break;
      case 34: this.playerName = playerText(end); break;
      case 40: this.responseTime = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionKing.FactionGroupInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      // Here the faction is signed, while PointOfDepartureInfo of this package reads it as
      // unsigned. Keep this in mind when one is used as a key to look up the other.
      case 8: this.factionUid = int32(end); break;
      case 16: this.baseRank = uint32(end); break;
      case 24: this.basePower = uint64(end); break;
      case 32: this.groupId = uint32(end); break;
      case 40: this.stage = uint32(end); break;
      case 48: this.score = uint32(end); break;
      case 56: this.lastRank = uint32(end); break;
      case 64: this.baseCity = uint32(end); break;
      case 72: this.serverId = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionKing.FactionKingWarList': function (end, depth, rest) {
    this.groupInfo = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.groupInfo.push(rest.inner(1, end, depth)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionKing.FogInfo': function (end, depth, rest) {
    this.x = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.y = uint32(end); break;
      case 18: for (const last = stop(end); more(last); ) this.x.push(uint32(last)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionKing.MarchInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.name = playerText(end); break;
      case 18: this.heroUidStr = text(end); break;
      case 24: this.createTime = uint32(end); break;
      case 34: this.marchRouteViewStr = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionKing.PlayerScoreInfo': function (end, depth, rest) {
    // Tags, types and names are the same as in ProtoCrossFactionKing.PlayerScoreInfo. The two are
    // still separate functions under separate keys, so a field added to one does not appear in the
    // other.
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 18: this.playerName = playerText(end); break;
      case 24: this.groupId = uint32(end); break;
      case 32: this.factionUid = int32(end); break;
      case 40: this.ownScore = uint32(end); break;
      case 48: this.holyGrailScore = uint32(end); break;
      case 56: this.battleScore = uint32(end); break;
      case 64: this.collectScore = uint32(end); break;
      case 72: this.hunterScore = uint32(end); break;
      case 80: this.boxNum = uint32(end); break;
      case 88: this.awardId = uint32(end); break;
      case 96: this.icon = uint32(end); break;
      case 104: this.serverId = uint32(end); break;
      case 112: this.scoreTime = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionKing.PointOfDepartureInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.areaId = uint32(end); break;
      case 16: this.factionUid = uint32(end); break;
      case 24: this.fogStatus = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionKing.ScoreGroup': function (end, depth, rest) {
    this.scoreData = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.scoreData.push(rest.inner(1, end, depth)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionKing.ScoreRound': function (end, depth, rest) {
    this.groupData = {};
    for (let t; (t = tag(end)); ) switch (t) {
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionKingTreasure.BaseTreasureInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.treasureType = uint32(end); break;
      case 16: this.treasureId = uint32(end); break;
      // Both area fields are strings and are kept whole. Whoever needs single points has to parse
      // them, and an absent tag leaves the property unassigned instead of giving an empty list.
      case 26: this.treasureAreaPointStr = text(end); break;
      case 34: this.treasureAreaStr = text(end); break;
      case 40: this.treasureOpenTime = uint64(end); break;
      case 48: this.treasureLimitTime = uint64(end); break;
      case 56: this.serverId = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionKingTreasure.FactionKingTreasureEventLog': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.languageId = uint32(end); break;
      case 18: this.content = playerText(end); break;
      case 24: this.createTime = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFactionKingTreasure.FactionKingTreasureSeasonLog': function (end, depth, rest) {
    this.treasureEventLog = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.kingPlayerName = playerText(end); break;
      case 16: this.season = uint32(end); break;
      case 24: this.treasureId = uint32(end); break;
      case 32: this.treasureOpenTime = uint64(end); break;
      // The list holds nested log entries, with 42 = 5 * 8 + 2 giving the number 5. Season,
      // treasure and opening time are stored once for the whole list.
      case 42: this.treasureEventLog.push(rest.inner(5, end, depth)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFourWar.KFloats': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.tk = text(end); break;
      case 18: this.k = text(end); break;
      case 25: this.v = double(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFourWar.WgbyHis': function (end, depth, rest) {
    this.his = {};
    for (let t; (t = tag(end)); ) switch (t) {
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoFourWar.WgbyUpDt': function (end, depth, rest) {
    // The list and the object are filled on different paths: records by the case for field 2,
    // history by the default branch. In WgbyHis above, the default branch is the only path.
    this.records = [];
    this.history = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.k = text(end); break;
      case 18: this.records.push(rest.inner(2, end, depth)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoGodHero.GodHeroInfo': function (end, depth, rest) {
    this.receivePlayerUids = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.elementId = uint32(end); break;
      // This name is read with text, while the name in GodHeroRank below is read with playerText.
      case 18: this.godHeroName = text(end); break;
      case 26: this.godHeroCoordinateStr = text(end); break;
      case 32: this.godHeroTime = uint64(end); break;
      case 40: this.godHeroState = uint32(end); break;
      // The only packed list of this message, with 50 = 6 * 8 + 2. The limit is computed once in
      // the loop's initial part; calling stop(end) again for each value would take bytes of the
      // numbers for a length.
      case 50: for (const last = stop(end); more(last); ) this.receivePlayerUids.push(uint64(last)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoGodHero.GodHeroRank': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.godHeroId = uint32(end); break;
      case 16: this.playerUid = uint64(end); break;
      case 26: this.name = playerText(end); break;
      case 32: this.score = uint64(end); break;
      case 40: this.factionId = uint32(end); break;
      case 48: this.serverId = uint32(end); break;
      case 56: this.ts = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoGroups.AutoGroupCitySet': function (end, depth, rest) {
    this.factionSet = [];
    this.cityIds = [];
    for (let t; (t = tag(end)); ) switch (t) {
      // citySet is a signed number here. In AutoGroupSet the property of the same name is a nested
      // message, read with rest.inner, so `citySet` alone does not tell what kind of value it
      // holds.
      case 8: this.citySet = int32(end); break;
      case 16: this.joinSet = uint32(end); break;
      case 26: for (const last = stop(end); more(last); ) this.factionSet.push(uint32(last)); break;
      case 32: this.fireSet = uint32(end); break;
      case 40: this.havePlayerSet = uint32(end); break;
      case 48: this.playerMinSet = uint32(end); break;
      // This is the second packed list of the message. Each list has its own tag, 26 and 58, and
      // its own limit, so one can be empty or absent without affecting the other.
      case 58: for (const last = stop(end); more(last); ) this.cityIds.push(uint32(last)); break;
      case 64: this.countrySet = uint32(end); break;
      case 72: this.endTime = uint64(end); break;
      case 80: this.curCityId = uint32(end); break;
      case 88: this.curPl = uint64(end); break;
      case 96: this.count = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoGroups.AutoGroupLog': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.landId = uint32(end); break;
      case 18: this.params = text(end); break;
      case 24: this.changeTime = uint32(end); break;
      case 34: this.rewardStr = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoGroups.AutoGroupQHSet': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.resourceStr = text(end); break;
      case 18: this.resourceLvStr = text(end); break;
      case 26: this.monsterLvStr = text(end); break;
      case 32: this.failContinue = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoGroups.AutoGroupSet': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.num = uint32(end); break;
      case 16: this.maxnum = uint32(end); break;
      case 24: this.autoState = uint32(end); break;
      // Two single nested messages follow each other, fields 4 and 5. Each is assigned only when
      // its tag arrives, so either may be missing while the other is present.
      case 34: this.citySet = rest.inner(4, end, depth); break;
      case 42: this.qhSet = rest.inner(5, end, depth); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoGroups.GroupsHeroInfo': function (end, depth, rest) {
    // The layout equals that of HeroSimpleInfo in ProtoQinHuangTreasure, but three names differ:
    // heroId, heroUid and armyId here are id, uid and armyid there. Code for one type finds
    // undefined under those names in the other.
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.heroId = uint32(end); break;
      case 16: this.rank = uint32(end); break;
      case 24: this.star = uint32(end); break;
      case 32: this.lv = uint32(end); break;
      case 40: this.quality = uint32(end); break;
      case 48: this.heroUid = uint64(end); break;
      case 56: this.armyUid = uint64(end); break;
      case 64: this.armyId = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoGroups.PlayerGroups': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.uid = uint32(end); break;
      case 18: this.name = playerText(end); break;
      case 26: this.heroStr = text(end); break;
      case 32: this.state = uint32(end); break;
      case 40: this.secstate = uint32(end); break;
      case 50: this.param = text(end); break;
      case 56: this.battleUid = uint32(end); break;
      case 66: this.hpStr = text(end); break;
      case 72: this.createts = uint32(end); break;
      case 80: this.changeTime = uint32(end); break;
      // 90 = 11 * 8 + 2. The nested settings are optional in effect: with no such tag this line
      // does not run and groupSet is not assigned.
      case 90: this.groupSet = rest.inner(11, end, depth); break;
      case 96: this.back = uint32(end); break;
      case 106: this.showPhantomBodyInfo = text(end); break;
      case 114: this.hpRateStr = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoHero.HeroAttack': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.type = uint32(end); break;
      case 16: this.lv = uint32(end); break;
      case 24: this.num = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoHero.HeroInfo': function (end, depth, rest) {
    this.props = {};
    this.propvalue = [];
    this.propsvalue = [];
    this.heroAttack = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.heroUid = uint64(end); break;
      case 16: this.defId = uint32(end); break;
      case 24: this.rank = uint32(end); break;
      case 32: this.star = uint32(end); break;
      case 40: this.lv = uint32(end); break;
      case 48: this.exp = uint32(end); break;
      case 56: this.sk1Lv = uint32(end); break;
      case 64: this.sk2Lv = uint32(end); break;
      case 72: this.sk3Lv = uint32(end); break;
      case 80: this.sk4Lv = uint32(end); break;
      case 88: this.equ1Valid = uint32(end); break;
      case 96: this.equ2Valid = uint32(end); break;
      case 104: this.equ3Valid = uint32(end); break;
      case 112: this.equ4Valid = uint32(end); break;
      // The labels jump from 112 to 168, field 14 to field 21, and again from 184 to 256, field 23
      // to field 32. Tags for the fields between have no case and take the default branch. A
      // switch does not need its labels to be contiguous.
      case 168: this.talentSite = uint32(end); break;
      case 176: this.artifactLv = uint32(end); break;
      case 184: this.wakenId = uint32(end); break;
      case 256: this.power = uint64(end); break;
      case 264: this.armyUid = uint64(end); break;
      case 272: this.inSk1Lv = uint32(end); break;
      case 280: this.inSk2Lv = uint32(end); break;
      case 288: this.inSk3Lv = uint32(end); break;
      case 296: this.inSk4Lv = uint32(end); break;
      case 304: this.armyDefId = uint32(end); break;
      case 314: this.heroStatus = text(end); break;
      // propvalue and propsvalue are packed under fields 40 and 41, 322 and 330. Both use uint64,
      // and both are lists beside the object props, which has no case.
      case 322: for (const last = stop(end); more(last); ) this.propvalue.push(uint64(last)); break;
      case 330: for (const last = stop(end); more(last); ) this.propsvalue.push(uint64(last)); break;
      case 338: this.jobStr = text(end); break;
      // 346 = 43 * 8 + 2, so rest.inner gets 43. As a varint the tag takes the two bytes 218 and
      // 2, since 346 = 2 * 128 + 90 and the first byte has 128 added.
      case 346: this.heroAttack.push(rest.inner(43, end, depth)); break;
      case 352: this.quality = uint32(end); break;
      case 362: this.resonanceSks = text(end); break;
      case 370: this.phantomBodyInfo = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoHero.HeroPropInfo': function (end, depth, rest) {
    // Two objects and one list. Only the list has a case, for field 6; fields 3 and 5 have none,
    // as the labels go from 16 to 32 and on to 50.
    this.props = {};
    this.internalPropsGroup = {};
    this.propvalue = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.heroId = uint64(end); break;
      case 16: this.power = uint64(end); break;
      case 32: this.armyUid = uint64(end); break;
      case 50: for (const last = stop(end); more(last); ) this.propvalue.push(uint64(last)); break;
      case 56: this.quality = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoHero.HeroReduceItem': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.type = uint32(end); break;
      case 16: this.id = uint32(end); break;
      case 24: this.num = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoHero.HeroRewardInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.itemType = uint32(end); break;
      case 16: this.itemId = uint32(end); break;
      case 24: this.itemNum = uint32(end); break;
      case 32: this.owned = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoInstance.InstInfo': function (end, depth, rest) {
    this.commStar = [];
    this.ordinaryStar = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.cityId = uint32(end); break;
      // The two star lists come packed, under fields 2 and 5. They are independent: their lengths
      // are not compared here, so a caller should not assume that an index valid in one is valid
      // in the other.
      case 18: for (const last = stop(end); more(last); ) this.commStar.push(uint32(last)); break;
      case 24: this.passValid = bool(end); break;
      case 32: this.passHeroValid = bool(end); break;
      case 42: for (const last = stop(end); more(last); ) this.ordinaryStar.push(uint32(last)); break;
      case 48: this.baifangTimes = uint32(end); break;
      case 56: this.passtime = uint32(end); break;
      case 64: this.freeTimes = uint32(end); break;
      case 74: this.starRewards = text(end); break;
      case 80: this.stepReward = bool(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoItem.ItemInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.itemType = uint32(end); break;
      case 16: this.itemId = uint32(end); break;
      // The amount is 64 bits wide in this type. MailItem, GiftItem and HeroReduceItem read their
      // `num` with uint32.
      case 24: this.num = uint64(end); break;
      case 32: this.owned = uint32(end); break;
      case 40: this.shopId = uint32(end); break;
      case 48: this.buyNum = uint32(end); break;
      case 56: this.equipWear = uint32(end); break;
      case 64: this.equipUid = uint32(end); break;
      case 72: this.equipIntensufy = uint32(end); break;
      case 82: this.propStr = text(end); break;
      case 88: this.tab = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoMail.Mail': function (end, depth, rest) {
    this.item = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.mailUid = uint32(end); break;
      case 16: this.readStatus = uint32(end); break;
      case 24: this.attachmentStatus = uint32(end); break;
      case 32: this.receiveTime = uint64(end); break;
      case 42: this.mailTitle = playerText(end); break;
      case 50: this.senderName = playerText(end); break;
      case 58: this.content = playerText(end); break;
      // Attachments are nested messages, one tag each. A mail without any keeps the empty list
      // made at the start, so its length can be read without a check.
      case 66: this.item.push(rest.inner(8, end, depth)); break;
      case 72: this.senderUid = uint64(end); break;
      case 80: this.mailDefId = uint32(end); break;
      // A string, as reportId is in ClashOneReport. The id of the mail itself in field 1 is a
      // number.
      case 90: this.battleReportId = text(end); break;
      case 98: this.param = text(end); break;
      case 104: this.senderFactionUid = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoMail.MailItem': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.type = uint32(end); break;
      case 16: this.id = uint32(end); break;
      case 24: this.num = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoManor.ManorHeroStation': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.manorId = uint32(end); break;
      case 16: this.heroId = uint32(end); break;
      case 24: this.location = uint32(end); break;
      case 32: this.stationTime = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoManor.ManorPlayerManor': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 16: this.manorId = uint32(end); break;
      case 24: this.buildId = uint32(end); break;
      case 32: this.level = uint32(end); break;
      case 40: this.upgradeEndTime = uint64(end); break;
      case 48: this.upgradeQueue = uint32(end); break;
      case 56: this.foodSilverLastAcqTime = uint64(end); break;
      // Despite their similar names, the times here are all 64-bit unsigned values, while the
      // level, queue and resource number are 32-bit ones. ManorTechInfo keeps the same split.
      case 64: this.totalProduceTime = uint64(end); break;
      case 72: this.addProsperity = uint64(end); break;
      case 80: this.acqResourceNum = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoManor.ManorTechInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.techId = uint32(end); break;
      case 16: this.techLv = uint32(end); break;
      case 24: this.techUpGradeEndTime = uint64(end); break;
      case 32: this.upgradeQueue = uint32(end); break;
      case 40: this.addProsperity = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoMinister.MinisterHistoryInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 18: this.name = playerText(end); break;
      case 26: this.facName = playerText(end); break;
      case 32: this.facId = uint32(end); break;
      case 42: this.icon = text(end); break;
      case 48: this.time = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoMinister.MinisterInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.id = uint32(end); break;
      case 16: this.lastOperTime = uint64(end); break;
      case 24: this.playerUid = uint64(end); break;
      case 34: this.playerName = playerText(end); break;
      case 42: this.playerHeadInfo = text(end); break;
      case 48: this.factionId = uint32(end); break;
      case 56: this.playerLevel = uint32(end); break;
      case 64: this.power = uint64(end); break;
      case 72: this.posLv = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoMission.AllMissionData': function (end, depth, rest) {
    this.missionData = {};
    for (let t; (t = tag(end)); ) switch (t) {
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoMission.ChallengeData': function (end, depth, rest) {
    this.value = {};
    this.state = [];
    for (let t; (t = tag(end)); ) switch (t) {
      // `state` is a list of numbers in this type, filled from a packed block. In most of the
      // mission types around it `state` is a single number, so a comparison such as state === 1
      // does not work here.
      case 18: for (const last = stop(end); more(last); ) this.state.push(uint32(last)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoMission.ChallengeFunInfo': function (end, depth, rest) {
    this.data = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.funId = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoMission.DayMissRank': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.rank = uint32(end); break;
      case 16: this.playerUid = uint64(end); break;
      case 26: this.playerName = playerText(end); break;
      case 32: this.factionId = uint32(end); break;
      case 40: this.killNum = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoMission.FunctionMissionInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.defId = uint32(end); break;
      case 16: this.funcId = uint32(end); break;
      case 24: this.state = uint32(end); break;
      case 32: this.num = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoMission.GuideMission': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.defId = uint32(end); break;
      case 16: this.state = uint32(end); break;
      // 64 bits wide, unlike the id and state before it. The same tags are used in
      // ProtoActivity.CoupleMission, except that field 1 is stored there as id and not as defId.
      case 24: this.reachNum = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoMission.MissionActiveReward': function (end, depth, rest) {
    this.rewards = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.rewards.push(text(end)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoMission.MissionData': function (end, depth, rest) {
    this.bindIds = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.mId = uint32(end); break;
      // The total comes before the current value: 16 is totalProgress and 24 progress. Both are
      // uint64, so swapping them would pass unnoticed until a ratio is computed.
      case 16: this.totalProgress = uint64(end); break;
      case 24: this.progress = uint64(end); break;
      case 32: this.status = uint32(end); break;
      case 42: for (const last = stop(end); more(last); ) this.bindIds.push(uint32(last)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoOrganize.RoomInfo': function (end, depth, rest) {
    this.otherInfos = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.uid = uint32(end); break;
      case 16: this.instId = uint32(end); break;
      case 26: this.password = text(end); break;
      // Each entry is a string of its own and is not parsed here. The list exists even when the
      // message has no 34.
      case 34: this.otherInfos.push(text(end)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPlayer.LevyResourcesInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      // `type` is a string here, as 10 = 1 * 8 + 2 shows, while in the item types it is a uint32
      // under tag 8. A numeric comparison with === fails on it.
      case 10: this.type = text(end); break;
      case 16: this.resourcesLevyTimes = uint32(end); break;
      case 24: this.resourcesCost = uint32(end); break;
      case 32: this.resourcesFreeTimes = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPlayer.PhantomBodyInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.phantomBodyUid = uint64(end); break;
      case 16: this.heroSkinId = uint64(end); break;
      case 26: this.bindTrenchNum = text(end); break;
      // The id is a number while its kind in the next field is a string. They are read
      // independently, so one may be assigned without the other.
      case 32: this.bindUid = uint64(end); break;
      case 42: this.bindUidType = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPlayer.PlayerAccumulateData': function (end, depth, rest) {
    this.scdata = {};
    for (let t; (t = tag(end)); ) switch (t) {
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPlayer.PlayerCompareInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 18: this.name = playerText(end); break;
      case 26: this.icon = text(end); break;
      case 32: this.power = uint64(end); break;
      case 40: this.lv = uint32(end); break;
      case 48: this.factionLv = uint32(end); break;
      case 56: this.heroMaxNum = uint32(end); break;
      case 64: this.armyMaxNum = uint32(end); break;
      case 72: this.titleNum = uint32(end); break;
      case 80: this.prestigeLv = uint32(end); break;
      case 88: this.weaponLv = uint32(end); break;
      case 96: this.horseLv = uint32(end); break;
      case 104: this.horseNum = uint32(end); break;
      case 112: this.zhanguLv = uint32(end); break;
      case 120: this.prosperityLv = uint32(end); break;
      case 128: this.tech = uint32(end); break;
      case 136: this.equip = uint32(end); break;
      case 144: this.weaponStar = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPlayer.PlayerCultivateInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.buy = bool(end); break;
      case 16: this.gt = uint64(end); break;
      case 26: this.award = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPlayer.PlayerFuncMiss': function (end, depth, rest) {
    // `miss` is an object and is filled through the default branch alone. PlayerFuncMissProc below
    // holds a list with a case, and PlayerFuncMissUnit again an object, so the three differ in how
    // their contents are walked.
    this.miss = {};
    for (let t; (t = tag(end)); ) switch (t) {
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPlayer.PlayerFuncMissProc': function (end, depth, rest) {
    this.proc = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.proc.push(rest.inner(1, end, depth)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPlayer.PlayerFuncMissUnit': function (end, depth, rest) {
    this.unit = {};
    for (let t; (t = tag(end)); ) switch (t) {
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPlayer.PlayerInteriorAward': function (end, depth, rest) {
    this.crits = [];
    for (let t; (t = tag(end)); ) switch (t) {
      // awards is one string in spite of its plural name; only crits is a list. A loop over awards
      // would go through its characters.
      case 10: this.awards = text(end); break;
      case 18: for (const last = stop(end); more(last); ) this.crits.push(uint32(last)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPlayer.PlayerRechargeProductInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.id = uint32(end); break;
      case 16: this.count = uint32(end); break;
      case 24: this.expire = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPlayer.PlayerTitle': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.titleId = uint32(end); break;
      case 16: this.state = uint32(end); break;
      case 24: this.endTime = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPlayer.PlayerVipGiftStatus': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.vipLv = uint32(end); break;
      case 16: this.vipFreeGift = uint32(end); break;
      case 24: this.vipBuyGift = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPlayer.ResidualTimes': function (end, depth, rest) {
    // Nothing is prepared and nothing has a case, so what the object gains depends entirely on
    // rest.other. With no bytes to read, tag(end) ends the loop at once and the object is left as
    // it was.
    for (let t; (t = tag(end)); ) switch (t) {
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPlayerMonsterHunter.MonsterHunter': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.HIMapElementId = uint32(end); break;
      case 18: this.destinationCoordinateInfo = rest.inner(2, end, depth); break;
      case 24: this.status = uint32(end); break;
      // A time held as a double, with the tag 4 * 8 + 1 = 33. Most other times in the table are
      // integers, so a fractional part is possible here and not there.
      case 33: this.summonMonsterTime = double(end); break;
      case 42: this.wildMonsterHP = text(end); break;
      case 48: this.index = uint32(end); break;
      case 56: this.monsterPotential = uint32(end); break;
      case 64: this.factionHelpNum = int32(end); break;
      case 74: this.name = playerText(end); break;
      case 80: this.leader = uint32(end); break;
      case 88: this.npcLv = uint32(end); break;
      case 98: this.dropItem = text(end); break;
      case 104: this.power = uint64(end); break;
      case 114: this.wildMonsterHPRate = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPropertyS.PropertySBuild': function (end, depth, rest) {
    // The attributes are kept in an object for the default branch, next to a single id with a
    // case. The other three readers of this package follow the same pattern with different
    // property names.
    this.buildAttr = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.manorId = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPropertyS.PropertySCreateBuild': function (end, depth, rest) {
    this.buildAttr = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.buildId = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPropertyS.PropertySFaction': function (end, depth, rest) {
    this.factionAttr = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.factionSkillId = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoPropertyS.PropertySTech': function (end, depth, rest) {
    this.techAttr = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.techId = uint32(end); break;
      // The labels go from 8 to 24, so field 2 has no case. The fields after it are ordinary
      // varints.
      case 24: this.techTreeId = uint32(end); break;
      case 32: this.techLv = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoQinHuangTreasure.CollectionInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.resourceId = uint32(end); break;
      case 18: this.destinationCoordinateInfo = rest.inner(2, end, depth); break;
      case 24: this.collectionTime = uint64(end); break;
      // 98 is field 12, far from the 24 before it, and 112 is field 14. DestinationInfo uses the
      // same numbers for name and leader and fills many of those between.
      case 98: this.name = playerText(end); break;
      case 112: this.leader = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoQinHuangTreasure.CoordinateInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      // Signed, so values below zero are kept. MarchRouteCoordinateInfo has the same two tags and
      // readers, while OccupyCoordinateInfo holds a packed list of unsigned numbers instead.
      case 8: this.X = int32(end); break;
      case 16: this.Y = int32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoQinHuangTreasure.DestinationInfo': function (end, depth, rest) {
    this.difPlayerUids = [];
    this.receivePlayerUids = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.resourceId = uint32(end); break;
      case 18: this.destinationCoordinateInfo = rest.inner(2, end, depth); break;
      case 26: this.wildMonsterHP = text(end); break;
      case 32: this.destinationStatus = uint32(end); break;
      case 40: this.elementType = int32(end); break;
      case 48: this.factionUid = int32(end); break;
      case 56: this.playerUid = uint64(end); break;
      // Field 10 follows field 7; fields 8 and 9 have no case. This list and receivePlayerUids,
      // field 23, are both packed 64-bit numbers but are made and filled separately.
      case 82: for (const last = stop(end); more(last); ) this.difPlayerUids.push(uint64(last)); break;
      // 89 = 11 * 8 + 1, a double, in contrast to battleTime below, which is a uint64. The hit
      // points are strings in this message and not numbers.
      case 89: this.wildMonsterRefreshTime = double(end); break;
      case 98: this.name = playerText(end); break;
      case 104: this.npcLv = uint32(end); break;
      case 112: this.leader = uint32(end); break;
      case 120: this.battleTime = uint64(end); break;
      case 128: this.power = uint64(end); break;
      case 136: this.star = uint32(end); break;
      case 146: this.dropItem = text(end); break;
      case 152: this.remainderResource = uint32(end); break;
      case 160: this.itemId = uint32(end); break;
      case 168: this.serverId = uint32(end); break;
      case 176: this.godHeroId = uint32(end); break;
      case 186: for (const last = stop(end); more(last); ) this.receivePlayerUids.push(uint64(last)); break;
      case 192: this.buildOwnServerId = uint32(end); break;
      case 200: this.buildBattleTime = uint64(end); break;
      case 208: this.wildMonsterIndex = uint32(end); break;
      case 216: this.insId = uint32(end); break;
      case 226: this.wildMonsterHPRate = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoQinHuangTreasure.EventLog': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.eventType = uint32(end); break;
      case 16: this.factionId1 = int32(end); break;
      case 24: this.playerUid1 = uint64(end); break;
      case 32: this.playerUid2 = uint64(end); break;
      case 42: this.playerName1 = playerText(end); break;
      case 50: this.playerName2 = playerText(end); break;
      case 56: this.winPlayerUid = uint64(end); break;
      case 64: this.attackPlayerUid = uint64(end); break;
      case 72: this.elementId = uint32(end); break;
      case 82: this.coordinate = text(end); break;
      case 88: this.createTime = uint64(end); break;
      // The second faction is field 12, although the first is field 2; the two players and their
      // names stand next to each other. The order of the cases follows the field numbers and not
      // the pairs, and both faction ids are signed.
      case 96: this.factionId2 = int32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoQinHuangTreasure.HeroSimpleInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.id = uint32(end); break;
      case 16: this.rank = uint32(end); break;
      case 24: this.star = uint32(end); break;
      case 32: this.lv = uint32(end); break;
      case 40: this.quality = uint32(end); break;
      case 48: this.uid = uint64(end); break;
      case 56: this.armyUid = uint64(end); break;
      case 64: this.armyid = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoQinHuangTreasure.MarchRouteCoordinateInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.X = int32(end); break;
      case 16: this.Y = int32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoQinHuangTreasure.MarchRouteInfo': function (end, depth, rest) {
    // Four lists and two objects are prepared. The lists each have a case below; heroSimpleInfoMap
    // and collectionItemWeight have none and receive entries only by way of rest.other.
    this.heroSimpleInfoMap = {};
    this.marchRouteCoordinateInfos = [];
    this.collectionItemWeight = {};
    this.ambushAreaPixelCoordinates = [];
    this.battleResoult = [];
    this.battleType = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 18: this.playerName = playerText(end); break;
      case 24: this.playerDefId = int32(end); break;
      case 32: this.factionUid = int32(end); break;
      case 50: this.startCoordinateInfo = rest.inner(6, end, depth); break;
      // destinationInfo is a single object here. In SpecialTreasureInfo the same property is a
      // list, filled by push under field 2.
      case 58: this.destinationInfo = rest.inner(7, end, depth); break;
      case 66: this.marchRouteCoordinateInfos.push(rest.inner(8, end, depth)); break;
      case 72: this.armyCombatEffectiveness = uint64(end); break;
      case 80: this.expeditionTime = uint64(end); break;
      case 88: this.marchingSpeed = uint32(end); break;
      case 96: this.estimateTime = int64(end); break;
      // 105 = 13 * 8 + 1, so the speed is a double, as are marchDistance under 137 and rewardRate
      // under 321. The marching speed two fields before is a uint32.
      case 105: this.collectionSpeed = double(end); break;
      case 112: this.collectionLoad = uint32(end); break;
      case 130: this.receivedResource = text(end); break;
      case 137: this.marchDistance = double(end); break;
      case 144: this.lastOperTime = uint64(end); break;
      case 152: this.marchingStatus = int32(end); break;
      case 160: this.protectiveCoverTime = int64(end); break;
      case 168: this.status = uint32(end); break;
      case 178: this.heroUidStr = text(end); break;
      case 186: this.bloodVolumeData = text(end); break;
      case 194: this.attackHeroUidStr = text(end); break;
      // 202 gives field 25, a repeated message like field 8. The points go into a list of their
      // own and are not mixed with marchRouteCoordinateInfos.
      case 202: this.ambushAreaPixelCoordinates.push(rest.inner(25, end, depth)); break;
      case 210: this.attackBloodVolume = text(end); break;
      // The block is packed and its entries are signed, as int32 is used. The property name is
      // spelled as it stands in the schema's output, so readers of the object must use the same
      // spelling.
      case 218: for (const last = stop(end); more(last); ) this.battleResoult.push(int32(last)); break;
      case 226: this.resourceIdStr = text(end); break;
      case 240: this.holyGrailId = int32(end); break;
      // A signed 64-bit value, unlike playerUid in field 1, which is unsigned. For values below 2
      // to the power of 63 both readers give the same number.
      case 248: this.followPlayerUid = int64(end); break;
      case 258: this.followHeroUidStr = text(end); break;
      case 266: this.factionKingAchieveItemStr = text(end); break;
      case 274: this.battleCoordinateInfo = rest.inner(34, end, depth); break;
      case 280: this.killMarchNum = int32(end); break;
      // battleType is a packed list here, whereas the war reports of ProtoCampaign read it as a
      // single uint32. 290 = 36 * 8 + 2.
      case 290: for (const last = stop(end); more(last); ) this.battleType.push(int32(last)); break;
      case 296: this.collectionPspd = uint32(end); break;
      case 304: this.escortQuality = uint32(end); break;
      case 314: this.escortRewardStr = text(end); break;
      case 321: this.rewardRate = double(end); break;
      case 328: this.kidnapEscortNum = uint32(end); break;
      case 336: this.hideEndTime = int64(end); break;
      case 344: this.playerPosLv = uint32(end); break;
      case 352: this.collectOrHuntType = int32(end); break;
      case 360: this.marchingViewSpeed = uint32(end); break;
      case 368: this.heroViewId = uint32(end); break;
      case 376: this.serverId = int32(end); break;
      case 386: this.marchRouteView = text(end); break;
      case 394: this.bloodVolumeRate = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoQinHuangTreasure.OccupyCoordinateInfo': function (end, depth, rest) {
    this.x = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: for (const last = stop(end); more(last); ) this.x.push(uint32(last)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoQinHuangTreasure.OccupySpaceInfo': function (end, depth, rest) {
    this.occupySpaceInfoMap = {};
    this.occupyTemporaryCoordinateInfoMap = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.serverId = uint32(end); break;
      case 16: this.forceValue = uint32(end); break;
      // Fields 3 and 4 have no case between 16 and 40. The two objects made above have none
      // either, so they depend on the default branch.
      case 40: this.forceTime = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoQinHuangTreasure.PeaceStartInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.areaId = uint32(end); break;
      case 16: this.serverId = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoQinHuangTreasure.PointOfDepartureInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.areaId = uint32(end); break;
      case 16: this.factionUid = uint32(end); break;
      case 24: this.fogStatus = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoQinHuangTreasure.SpecialTreasureInfo': function (end, depth, rest) {
    this.destinationInfo = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.treasureType = uint32(end); break;
      case 18: this.destinationInfo.push(rest.inner(2, end, depth)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoQinHuangTreasure.TreasureKillMarchNum': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      // The number of kills comes once as a number and once, in the next field, as a string. The
      // reader keeps both and does not check that they agree.
      case 16: this.killMarchNum = uint32(end); break;
      case 26: this.killMarchNumStr = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoQuest.QuestMove': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 18: this.pos = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoQuest.QuestPlayerInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 18: this.name = playerText(end); break;
      case 24: this.defId = uint32(end); break;
      case 34: this.pos = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoQuest.QuestRankInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 18: this.name = playerText(end); break;
      case 24: this.defId = uint32(end); break;
      case 32: this.point = uint32(end); break;
      case 40: this.factionId = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoServer.SystemConfiguration': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.defineType = uint32(end); break;
      case 16: this.checkStatus = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoShop.PlayerShopItemInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.shopId = uint32(end); break;
      case 16: this.todayTimes = uint32(end); break;
      case 24: this.historyTimes = uint32(end); break;
      case 32: this.status = uint32(end); break;
      case 40: this.weekTimes = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoShop.ShopInfo': function (end, depth, rest) {
    this.PlayerShopItemInfo = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.type = uint32(end); break;
      case 16: this.freeTimes = uint32(end); break;
      case 24: this.costTimes = uint32(end); break;
      // 34 = 4 * 8 + 2. The property begins with a capital letter and has the name of a message
      // type; it is nevertheless the list made at the top of this reader.
      case 34: this.PlayerShopItemInfo.push(rest.inner(4, end, depth)); break;
      case 40: this.cycle = uint64(end); break;
      case 48: this.tab = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoShop.TimeShopInfo': function (end, depth, rest) {
    this.shopData = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.group = uint64(end); break;
      case 16: this.addTime = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoSmithy.Equipment': function (end, depth, rest) {
    this.prop = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.equipUid = uint32(end); break;
      case 16: this.itemId = uint32(end); break;
      case 24: this.lv = uint32(end); break;
      case 32: this.starLv = uint32(end); break;
      case 40: this.part = uint32(end); break;
      // `prop` is a list of nested objects here. In the type Prop below, the property of the same
      // name is a string, so an entry is read as equipment.prop[0].prop if the nested type is that
      // one.
      case 50: this.prop.push(rest.inner(6, end, depth)); break;
      case 56: this.tab = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoSmithy.Material': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.itemId = uint32(end); break;
      case 16: this.num = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoSmithy.Prop': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 10: this.prop = text(end); break;
      case 16: this.isMax = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoSmithy.QuickEquip': function (end, depth, rest) {
    // Three objects are prepared and only the two scalars have a case. The objects stay empty
    // unless the default branch adds something.
    this.partInfo = {};
    this.equips = {};
    this.stoneIds = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.suitId = uint32(end); break;
      case 16: this.resonaceLevel = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoTactical.HeroInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.uid = uint64(end); break;
      case 16: this.star = uint32(end); break;
      case 24: this.lv = uint32(end); break;
      case 32: this.rank = uint32(end); break;
      case 40: this.id = uint32(end); break;
      case 48: this.yuanStar = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoTactical.TacticalInfo': function (end, depth, rest) {
    this.siteInfos = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.tid = uint32(end); break;
      // 24 is field 3; field 2 has no case. siteInfos, which has no case either, is set up empty
      // before the loop.
      case 24: this.lv = uint32(end); break;
      case 32: this.exp = uint32(end); break;
      case 40: this.star = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoTemple.TempleEmbattleHeroInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.heroId = uint32(end); break;
      case 16: this.heroLv = uint32(end); break;
      case 24: this.heroStar = uint32(end); break;
      // The layout is like ProtoFaction.ArmyHeroInfo without the hero's rank. There 32 is heroRank
      // and the army starts at 40, so each later field is one number lower here, with heroQuality
      // at 56 instead of 64.
      case 32: this.armyId = uint32(end); break;
      case 40: this.armyLv = uint32(end); break;
      case 48: this.armyStar = uint32(end); break;
      case 56: this.heroQuality = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoTemple.TemplePlayerRankInfo': function (end, depth, rest) {
    this.infos = [];
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 16: this.playerLv = uint32(end); break;
      case 26: this.icon = text(end); break;
      case 34: this.name = playerText(end); break;
      case 40: this.factionUid = uint32(end); break;
      // One entry per tag, read as field 6. A player without entries has an empty list, not a
      // missing one.
      case 50: this.infos.push(rest.inner(6, end, depth)); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoTemple.TempleScoreInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.templeId = uint32(end); break;
      case 16: this.score = uint32(end); break;
      case 24: this.rank = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoWeapon.StoneInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.stoneUid = uint64(end); break;
      case 16: this.stoneLv = uint32(end); break;
      case 24: this.stoneExp = uint32(end); break;
      case 32: this.funid = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoWeapon.TempleWeapon': function (end, depth, rest) {
    // The only container of this type, left to the default branch. It has to be made for each
    // message anew, as a shared object would collect the entries of several weapons.
    this.propMap = {};
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.id = uint32(end); break;
      case 16: this.power = uint32(end); break;
      case 24: this.skillId = uint32(end); break;
      case 32: this.lv = uint32(end); break;
      case 40: this.rank = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoWeapon.WeaponInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.weaponId = uint32(end); break;
      case 16: this.stoneUid = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoWorldBoss.BulletChat': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 16: this.icon = uint32(end); break;
      case 26: this.content = playerText(end); break;
      case 32: this.time = uint64(end); break;
      case 40: this.factionUid = uint32(end); break;
      case 50: this.headFrame = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoWorldBoss.DemonArmyRank': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 16: this.icon = uint32(end); break;
      case 24: this.factionUid = uint32(end); break;
      case 34: this.name = playerText(end); break;
      case 40: this.damage = uint64(end); break;
      case 50: this.headFrame = text(end); break;
      // The fields up to headFrame are the same as in RankReward. There 58 is actRewardStr, so the
      // same tag gives a string of other content, and 64 has no case.
      case 58: this.battleHero = text(end); break;
      case 64: this.battleTime = uint64(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoWorldBoss.HeroInfo': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.uid = uint64(end); break;
      // The ids of hero and soldier are 64 bits wide here, while ProtoCampaign.HeroInfo reads its
      // id and soldierId with uint32. The order differs too: here uid comes first, there it is
      // field 6.
      case 16: this.id = uint64(end); break;
      case 24: this.level = uint32(end); break;
      case 32: this.soldierId = uint64(end); break;
      case 40: this.star = uint32(end); break;
      case 48: this.quality = uint32(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoWorldBoss.RandomReward': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 16: this.icon = uint32(end); break;
      case 24: this.factionUid = uint32(end); break;
      case 34: this.name = playerText(end); break;
      case 42: this.reward = text(end); break;
      case 48: this.time = uint64(end); break;
      // headFrame is field 7 here, with the tag 58, but field 6, with the tag 50, in the other
      // three types of this package that have it. Both are strings, so a copied case would fill
      // the wrong property without failing.
      case 58: this.headFrame = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
  'ProtoWorldBoss.RankReward': function (end, depth, rest) {
    for (let t; (t = tag(end)); ) switch (t) {
      case 8: this.playerUid = uint64(end); break;
      case 16: this.icon = uint32(end); break;
      case 24: this.factionUid = uint32(end); break;
      case 34: this.name = playerText(end); break;
      case 40: this.damage = uint64(end); break;
      case 50: this.headFrame = text(end); break;
      case 58: this.actRewardStr = text(end); break;
      default: rest.other(this, t, end, depth);
    }
  },
};

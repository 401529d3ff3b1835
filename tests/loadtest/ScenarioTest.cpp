#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <regex>

#include "game/loadtest/LoadTestMode.h"
#include "game/loadtest/Scenario.h"
#include "support/ScenarioCast.h"

namespace {

struct Expectation {
  const char* scenario;
  std::vector<const char*> rows;              // "*" stands for anything
  std::vector<const char*> mustNotCome = {};  // rows that tell of a fault

  friend void PrintTo(const Expectation& each, std::ostream* out) { *out << each.scenario; }
};

bool HasRow(std::string_view rows, std::string_view pattern) {
  std::string expression;
  for (const char c : pattern) {
    if (c == '*')
      expression += ".*";
    else
      expression += std::isalnum(static_cast<unsigned char>(c)) || c == '_' ? std::string(1, c)
                                                                            : std::string("[") + c + "]";
  }
  return std::regex_search(rows.begin(), rows.end(), std::regex("(^|\n)" + expression + "(\n|$)"));
}

// Panels and buttons that are beside the screen or below others, buttons that open nothing, and a sea without
// the names of its columns and rows.
const std::vector<const char*> kLayoutFaults = {
    "uw_*_OFFSCREEN,*",         "uw_*_OVERLAP,*", "uw_*_CLICK_*",  "uw_*_missing,*",
    "uw_*_panel,* OFFSCREEN *", "uw_*_opened,*",  "uw_*_coords,*", "uw_*_coords_*,labels on screen=0 *"};

Routine PlayShort(Scenario& scenario) {
  co_await scenario.BotsJoin(1, 0);
  scenario.Done();
}

struct Scenarios : testing::TestWithParam<Expectation> {};

}  // namespace

TEST(Scenario, SaysNothingMoreOfBotsOnceItHasEnded) {
  BotWorld world;
  world.AddBot(1, {"-idletest", "-idleseconds", "9999"});
  world.Run(10s);
  auto& scenario = *In(
      world.server(), [] { return &Scene::Current().Add("Scenario").Add<Scenario>("short.csv", PlayShort); });
  ASSERT_TRUE(world.RunUntil([&] { return scenario.HasEnded(); }));
  const Path rows = In(world.server(), [&] {
    scenario.Ship(0).Destroy();
    return LoadTestMode::LogDir() / "short.csv";
  });
  world.Run(1s);
  world.StopServer();
  EXPECT_EQ(ReadFile(rows), "done,True\n");
}

TEST_P(Scenarios, WriteWhatTheyExpect) {
  const auto& [name, expected, mustNotCome] = GetParam();
  const std::string rows = ScenarioCast::Find(name).Play();
  for (const char* row : expected) EXPECT_TRUE(HasRow(rows, row)) << row;
  for (const char* row : mustNotCome) EXPECT_FALSE(HasRow(rows, row)) << row;
  if (HasFailure()) std::printf("%s", rows.c_str());
}

INSTANTIATE_TEST_SUITE_P(
    , Scenarios,
    testing::Values(
        Expectation{"trophies",
                    {"via_Gallows_Crew,damage *",
                     "via_Glacier_Isopod,damage *",
                     "hit_total,4537",
                     "server_level_t_renegade_colours,1",
                     "server_level_t_frozen_heart,1",
                     "server_progress_t_buccaneer_ledger,37/300/0",
                     "trophy_a_slot_level,0,1",
                     "trophy_b_in_slot,0,t_renegade_colours",
                     "trophy_b_slot_label,0,1/*",
                     "trophy_c_level_after,0,1",
                     "trophy_c_pearl_spent,0,0",
                     "trophy_e_level_after,0,2",
                     "trophy_e_pearl_spent,0,15000",
                     "trophy_f_in_s2_1,0,empty",
                     "trophy_f_still_in_s2_0,0,t_renegade_colours",
                     "trophy_g_maxhp_delta,0,1000",
                     "trophy_h_maxhp_delta_after_remove,0,0",
                     "trophy_h_maxhp_delta_after_replace,0,1000",
                     "trophy_state_after_login,0,*maxHp=11000 *in_s2_0=t_renegade_colours *",
                     "trophy_slot_label_s2_0,0,2/*"}},
        Expectation{"trophydemo",
                    {"prep,unlockedRenegade=False hunterSlot=1 *", "demo_won,True", "demo_sunk,True",
                     "demo_placed,True", "demo_trophy_raised,True", "demo_placed_again,True",
                     "demo_film,failed frames=0"}},
        Expectation{"speed",
                    {"C_3_square_sails,*vs_base=+30.*flatSpeedBonus=60 *",
                     "F_strong_speed_stone,*vs_base=+*speedMul=1.5 *", "G_crystal_blessing,*timedMul=1.1 *",
                     "I_base_again,*flatSpeedBonus=0 *speedMul=1 timedMul=1 *", "done,True",
                     "clientspeed,*,3.500,formula=3.500 *"}},
        Expectation{"quests",
                    {"1_active_after_login,lv1_quest1", "3_event_accepted,active=lv1_quest1 event_quest1",
                     "3_seeker_kill_progress,0 -> 1", "4_level_set_2_with_active,lv1_quest1 event_quest1",
                     "done,True", "quest_panel,lvl2,active=lv1_quest1 event_quest1 rows=*Seviye 2*"}},
        Expectation{
            "ranks",
            {"before_restart_bot0,*rankId=0 rankPoint=160", "after_restart_bot0,*rankId=19 rankPoint=160*",
             "after_restart_bot2,*rankId=18 rankPoint=120*", "done,True",
             "rank_probe,19,*sprite=Ranks/rank_19 active=True"}},
        Expectation{"towerrepair",
                    {"1_damaged,tower_hp=880000 saved_slot_hp=880000 repair_cost=1000",
                     "2_repair_no_attack,*(+0)*bank_spent=0", "4_repair_during_attack_5,*(+0) bank_spent=0*",
                     "5_after,*pending=0", "done,True"}},
        Expectation{"towerpanel",
                    {"2_press_repair,tower_hp=2000000 saved_hp=2000000 repairing=True*bank=99000 *",
                     "3_press_again,*bank=99000 *", "4_after_1_minute,tower_hp=2100000*repairing=True*",
                     "5_tower_hit,hit=True*repairing=False under_attack=True*",
                     "6_press_while_under_attack,*repairing=False*bank_spent=0 *",
                     "7_attack_over_no_regen_meanwhile,hp_change=0 *under_attack=False*",
                     "8_press_after_attack,*repairing=True*bank=98000*",
                     "9_saved_and_resumes_after_restart,saved_line=1|1|0|*|True resumed=True",
                     "10_completes_at_full,tower_hp=2200000*repairing=False*", "done,True",
                     "towerpanel_state_2,*Saldırı altındaki kule tamir edilemez. | button=off",
                     "towerpanel_state_3,*Tamir bedeli: 1.000 altın*button=on"}},
        Expectation{"pveitems",
                    {"1_pve_hellfire_on_player,*pvp=False target_hp_lost=0 *item_used=0",
                     "2_pve_ridersfire_on_player,*target_slowed=False item_used=0",
                     "3_pve_hellfire_on_npc,*item_used=1",
                     "4_pvp_hellfire_on_player,*pvp=True target_hp_lost=5000 *item_used=1",
                     "5_pvp_ridersfire_on_player,*target_slowed=True item_used=1",
                     "6_same_ip_B_sinks_C,sunk=True bp_gained=0 *aynı IP*",
                     "7_other_ip_A_sinks_C,sunk=True bp_gained=20 *", "done,True"}},
        Expectation{"v35",
                    {"1_npc_sails,*ratio=0.50 *",
                     "2_route_6_2_near_island,routes=60 built=60 detour>2.5u=0 *",
                     "2_route_12_2_outside_click,routes=30 built=30 *legs_over_land=0",
                     "3_double_drop,shots=3 landings=3 *landing=0 *landing=0 *",
                     "4_pvp_delay_0.0,*A_sunk=False B_sunk=True *",
                     "4_pvp_delay_0.3,*A_sunk=False B_sunk=True *",
                     "4_pvp_delay_0.8,*A_sunk=False B_sunk=True *",
                     "5a_enter,maps 2 -> 2 inRun=True *",
                     "5b_left_midway,maps=2 inRun=False pausedWave=1",
                     "5c_reenter,maps 2 -> 2 inRun=True *",
                     "5d_completed,maps 2 -> 1 pausedWave=0 *",
                     "6_scout_used,seconds_left=1* amount=1 disk_end_set=True *",
                     "8_run_3 (expect entered),entered=True *",
                     "8_run_4 *,entered=False refused=BONUSMAP_DAILY_LIMIT *",
                     "8_set_unlimited,limit=0 saved_pref=0 B_sees=0",
                     "8_run_5_unlimited *,entered=True * limit=0",
                     "8_run_6 *,entered=False *",
                     "7b_after_logout,*SAVED",
                     "v35_settings_first_click,panel_open=True *",
                     "v35_boarding_row,found *",
                     "v35_toship_corner,presses=8 frames_showing_outside_map=0 *",
                     "v35_scout_on,showing=True *buffSlot=True text=02:59",
                     "v35_scout_off,showing=False buffSlotVisible=False",
                     "v35_admin_set_0,client_sees_limit=0 current='Şu an: sınırsız'",
                     "popup,*",
                     "done,True"}},
        Expectation{
            "helpcall",
            {"setup,guilds=1 1 0 *", "help_1_pressed,*(1 kişi çevrimiçi). | button_interactable_after=False",
             "help_2_second_call_server_cooldown,*saniye bekle.", "help_incoming,Bot1; 4/1 *",
             "help_no_guild_press,Yardım çağırmak için bir filoda olmalısın."}},
        Expectation{"loginbonus",
                    {"day10,month=2026-10 logins=10 total=10 claimable=1 *", "day10_chest,claimed=1 *",
                     "day31_chests,ok ok nothing_to_claim *", "november,month=2026-11 logins=1 total=32 *",
                     "lb_ui_ready,*buttonInteractable=True", "lb_ui_november,monthLogins=1 total=32 *",
                     "lb_ui_done,True"}},
        Expectation{"dailymissions",
                    {"2_one_hit,claimable=0 *", "3_all_done,all=True claimable=6 *", "4_claimed_by_bot,1 *",
                     "6_bonus_by_bot,True", "8_next_day,claimed=0 bonus=False new=True *",
                     "dm_ui_5_bonus_claimed,True", "dm_ui_9_back,showing=False shelvesVisible=True",
                     "dm_ui_done,True"}},
        Expectation{"castles", {"castle_ui_state,slot0 lvl=2 skill=2 pearls=4885000", "castle_ui_done,True"}},
        Expectation{
            "invitations",
            {"invite_ui_auto_open,True *both open at once=False *",
             "invite_ui_entered,invitedBy=Eski Dost canEnter=False",
             "invite_ui_friends,qualified=5 pending=2 rows=7", "invite_ui_claimed,mask=3 pearl +1500"}},
        Expectation{"allpurchases",
                    {"buy1_market_cannon_36,0,*price=15000 x1 shown=15000 charged=15000 *",
                     "buy2_market_hollow_shot,0,*price=100 x2 shown=180 charged=180 *", "buy_end,0,*"}},
        Expectation{"coinpurchases", {"coinbuy_vip_ship_skin_101,0,price=105 coinDelta=-105 *"}},
        Expectation{"guildname", {"guildname_after,Sea Wolves"}},
        Expectation{"line", {"20,1,50.0,*,probe,0.0,0,0,0,0,0"}},
        Expectation{"guildsearch",
                    {"guild_rows_before_apply,0,*ZZT*Başvur*", "guild_apply_target,0,1",
                     "guild_pending_on_login,0,1", "guild_rows_unrelated_search,0,*ZZT*İptal Et*",
                     "guild_cancel_row_unrelated_search,0,1", "guild_cancel_row_search,0,1",
                     "guild_pending_after_cancel_click,0,0", "guild_rows_after_cancel_click,0,*ZZT*Başvur*",
                     "guild_server_pending_after_cancel,0,0", "guild_in_guild_after_leave,0,0"}},
        Expectation{"mojo",
                    {"mojo_ui_rows_after_0,* mojo=299", "mojo_ui_rows_after_3,* mojo=174"},
                    {"mojo_ui_rows_after_3,0 *"}},
        Expectation{"jumps", {"bm_ui_npc_jumps,* jumpFrames=0 *"}, {"bm_ui_npc_jumps,samples=0 *"}},
        Expectation{
            "bonusmap",
            {"bm_ui_row,Yeşil Harita *1/10 *", "bm_ui_entered,21/1", "bm_ui_leave_button_visible,True",
             "bm_ui_after_exit,1/1", "bm_ui_row_after,Yeşil Harita *2/10 *"}},
        Expectation{"languages",
                    {"i18n_bulk_Turkish,*", "i18n_bulk_Romanian,*",
                     "i18n_server_msg_English,shown='You are not in a guild.' *",
                     "i18n_server_msg_German,shown='Du bist in keiner Flotte.' *", "i18n_done,True"},
                    {"i18n_bulk_*_sample,*", "i18n_bulk_*,templates ok=0 *", "i18n_bulk_*,*plain ok=0/*"}},
        Expectation{"scale",
                    {"uiscale_2_applied_150,percent=150 saved=150 *", "uiscale_3_trophy_75,560x*",
                     "uiscale_done,True"}},
        Expectation{"layout",
                    {"uw_hud_coords_top,*worst error px=0 *OUTSIDE=0", "uw_frame0_coords_top,*OUTSIDE=0",
                     "uw_guide_panel,*", "uw_done,True"},
                    kLayoutFaults},
        Expectation{
            "widelayout", {"uw_screen,3440x1440 *", "uw_guide_panel,*", "uw_done,True"}, kLayoutFaults},
        Expectation{
            "inputmode",
            {"inputmode_sim_2_40_mouse_clicks,mode=Pointer flips=0 *",
             "inputmode_sim_5_finger_taps,mode=Touch flips=0 *", "inputmode_sim_8_two_fingers,Touch *",
             "inputmode_1_touch,enabled=True canvas=1/rc *", "inputmode_2_pc,enabled=False canvas=0/norc *",
             "inputmode_4_pc_hotkey_selects_ammo,*selected=explosive", "inputmode_done,True"}},
        Expectation{"topbar",
                    {"topbar_rt,AdminButton active=True *", "topbar_bar,* overlaps=0",
                     "topbar_vision,* x1.090 castleVision%=9 *"}},
        Expectation{"pumpkins",
                    {"round1,spawned=3 (expect 3 first round) *",
                     "topbar_puzzle_claim,interactable=True complete=True",
                     "topbar_announce,Bonus Pumpkin göründü! Haritalar: *",
                     "client_halloween,eventActive=True,quests_today=event_quest*"}},
        Expectation{"freedom",
                    {"damaged,hp=75000/250000 torn=True", "sunk,gone=True gold A +2*000 B +8*000 *",
                     "freedom_ui_shot,*sprite=up-left *", "freedom_ui_shot,*-torn hp=75000/250000 *"}},
        Expectation{"halloween",
                    {"crew,Admiral Nightmare minions=*", "piece_4,total=4 mask=15", "claimed,True ship=True",
                     "halloween_ui_claimed,claimed=True interactable=False *"}},
        Expectation{"skins",
                    {"1_hp_bonus,*diff=22500 *", "2_reload,after reload maxHp=32500 *",
                     "3_back,back to skin1 maxHp=10000 *", "4_npc_damage,*ratio=1.030 *", "done,True"}}),
    [](const auto& each) { return std::string(each.param.scenario); });

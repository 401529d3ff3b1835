#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <regex>

#include "support/ScenarioCast.h"

namespace {

struct Expectation {
  const char* scenario;
  std::vector<const char*> rows;  // "*" stands for anything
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

struct Scenarios : testing::TestWithParam<Expectation> {};

}  // namespace

TEST_P(Scenarios, WriteWhatTheyExpect) {
  const auto& [name, expected] = GetParam();
  const std::string rows = ScenarioCast::Find(name).Play();
  for (const char* row : expected) EXPECT_TRUE(HasRow(rows, row)) << row;
  if (HasFailure()) std::printf("%s", rows.c_str());
}

INSTANTIATE_TEST_SUITE_P(
    , Scenarios,
    testing::Values(
        Expectation{
            "trophies",
            {"hit_total,4537", "server_level_t_renegade_colours,1", "server_level_t_frozen_heart,1",
             "server_progress_t_buccaneer_ledger,37/300/0", "trophy_a_slot_level,1 *",
             "trophy_b_in_slot,t_renegade_colours npcdmg_bonus=1", "trophy_c_level_after,1 pearl_spent=0 *",
             "trophy_e_level_after,2 pearl_spent=15000 npcdmg_bonus=2",
             "trophy_f_in_s2_1,empty still_in_s2_0=t_renegade_colours *",
             "trophy_g_in_s1_0,t_frozen_heart maxhp_delta=1000",
             "trophy_h_in_s1_0_after_remove,empty maxhp_delta=0"}},
        Expectation{"speed",
                    {"C_3_square_sails,*vs_base=+30.*flatSpeedBonus=60 *",
                     "F_strong_speed_stone,*vs_base=+*speedMul=1.5 *", "G_crystal_blessing,*timedMul=1.1 *",
                     "I_base_again,*flatSpeedBonus=0 *speedMul=1 timedMul=1 *", "done,True"}},
        Expectation{"quests",
                    {"1_active_after_login,lv1_quest1", "3_event_accepted,active=lv1_quest1 event_quest1",
                     "3_seeker_kill_progress,0 -> 1", "4_level_set_2_with_active,lv1_quest1 event_quest1",
                     "done,True"}},
        Expectation{
            "ranks",
            {"before_restart_bot0,*rankId=0 rankPoint=160", "after_restart_bot0,*rankId=19 rankPoint=160*",
             "after_restart_bot2,*rankId=18 rankPoint=120*", "done,True"}},
        Expectation{"towerrepair",
                    {"1_damaged,tower_hp=880000 saved_slot_hp=880000 repair_cost=1000",
                     "2_repair_no_attack,*(+0)*bank_spent=0", "4_repair_during_attack_5,*(+0) bank_spent=0*",
                     "5_after,*pending=0", "done,True"}},
        Expectation{"towerregeneration",
                    {"2_press_repair,tower_hp=2000000 saved_hp=2000000 repairing=True*bank=99000 *",
                     "3_press_again,*bank=99000 *", "4_after_1_minute,tower_hp=2100000*repairing=True*",
                     "5_tower_hit,hit=True*repairing=False under_attack=True*",
                     "6_press_while_under_attack,*repairing=False*bank_spent=0 *",
                     "7_attack_over_no_regen_meanwhile,hp_change=0 *under_attack=False*",
                     "8_press_after_attack,*repairing=True*bank=98000*",
                     "9_saved_and_resumes_after_restart,saved_line=1|1|0|*|True resumed=True",
                     "10_completes_at_full,tower_hp=2200000*repairing=False*", "done,True"}},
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
                     "5b_left_midway,maps=2 inRun=False wave=1",
                     "5c_reenter,maps 2 -> 2 inRun=True *",
                     "5d_completed,maps 2 -> 1 inRun=False *",
                     "6_scout_used,seconds_left=180 amount=1 *",
                     "8_run_3 (expect entered),entered=True *",
                     "8_run_4 *,entered=False refused=BONUSMAP_DAILY_LIMIT *",
                     "8_set_unlimited,limit=0 B_sees=0 *",
                     "8_run_5_unlimited *,entered=True *",
                     "8_run_6 *,entered=False *",
                     "7b_after_logout,*SAVED",
                     "v35_settings_first_click,panel_open=True *",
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
                    {"buy1_market_cannon_36,price=15000 x1 shown=15000 charged=15000 *",
                     "buy2_market_hollow_shot,price=100 x2 shown=180 charged=180 *", "buy_end,True"}},
        Expectation{"guildsearch",
                    {"guild_rows_before_apply,*ZZT*Başvur*", "guild_pending_on_login,1",
                     "guild_rows_unrelated_search,*ZZT*İptal Et*", "guild_server_pending_after_cancel,0",
                     "guild_in_guild_after_leave,0"}},
        Expectation{"mojo", {"mojo_ui_after_0,mojo=299 earned=*", "mojo_ui_after_3,mojo=174 *"}},
        Expectation{
            "bonusmap",
            {"bm_ui_row,Yeşil Harita *1/10 *", "bm_ui_entered,21/1", "bm_ui_leave_button_visible,True",
             "bm_ui_after_exit,1/1", "bm_ui_row_after,Yeşil Harita *2/10 *"}},
        Expectation{"languages",
                    {"i18n_bulk_tr,ok=*", "i18n_server_msg_en,shown='*You are not in a guild.' *",
                     "i18n_server_msg_de,shown='Du bist in keiner Flotte.' *", "i18n_done,True"}},
        Expectation{"scale", {"uiscale_75,percent=75 trophies=560x*", "uiscale_done,True"}},
        Expectation{"layout", {"uw_done,windows=14 faults=0"}},
        Expectation{"widelayout", {"uw_screen,3440x1440 *", "uw_done,windows=14 faults=0"}},
        Expectation{
            "inputmode",
            {"inputmode_sim_2_40_mouse_clicks,mode=Pointer flips=0 *",
             "inputmode_sim_5_finger_taps,mode=Touch flips=0 *", "inputmode_sim_8_two_fingers,mode=Touch *",
             "inputmode_Touch,enabled=True *", "inputmode_Pointer,enabled=False *", "inputmode_done,True"}},
        Expectation{"topbar", {"topbar_bar,* overlaps=0", "topbar_vision,* x1.090 castleVision%=9 *"}},
        Expectation{"freedom",
                    {"damaged,hp=75000/250000 torn=True", "sunk,gone=True gold A +2*000 B +8*000 *",
                     "freedom_ui_shot,1 *"}},
        Expectation{"halloween",
                    {"crew,Admiral Nightmare minions=*", "piece_4,total=4 mask=15", "claimed,True ship=True",
                     "halloween_ui_claimed,claimed=True interactable=False"}},
        Expectation{"skins",
                    {"1_hp_bonus,*diff=22500 *", "2_reload,after reload maxHp=32500 *",
                     "3_back,back to skin1 maxHp=10000 *", "4_npc_damage,*ratio=1.030 *", "done,True"}}),
    [](const auto& each) { return std::string(each.param.scenario); });

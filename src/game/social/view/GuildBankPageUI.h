// The guild window's page of money: what comes into the treasury, and to whom it goes.
#pragma once

#include "common/windows/PageTabs.h"

class GuildBankPageUI : public WindowPage {
 public:
  void Build(UiRect& page);
  void Refresh() override;

 private:
  void BuildDonation(UiRect& card);
  void BuildPayment(UiRect& card);
  void BuildTax(UiRect& card);
  void Donate();
  void PayMember();
  void SetTax();

  Ref<UiTextField> gold_, pearl_, member_, payment_, tax_;
  Ref<UiLabel> payee_;
};

// What people see of the stand-in.
#pragma once

#include "webstore/WebStore.h"

HttpAnswer PaymentPage(const SoldBasket& basket, const SoldPackage& package);
// Behind it, when nobody has named a better one.
HttpAnswer FarewellPage(bool isPaid);
HttpAnswer DeskPage(const WebStore::Books& books, const WebStore::Trouble& trouble,
                    const std::map<std::string, std::string>& received);

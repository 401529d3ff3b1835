#include "engine/Certificate.h"

#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <memory>
#include <stdexcept>

namespace {

template <auto Free>
struct With {
  template <class T>
  void operator()(T* each) const {
    Free(each);
  }
};

void Check(bool went) {
  if (!went) throw std::runtime_error("a certificate could not be made");
}

template <class Write>
std::string Pem(Write write) {
  const std::unique_ptr<BIO, With<BIO_free_all>> memory(BIO_new(BIO_s_mem()));
  Check(write(memory.get()) == 1);
  char* text = nullptr;
  const long length = BIO_get_mem_data(memory.get(), &text);
  return {text, static_cast<size_t>(length)};
}

void Extend(X509& certificate, int what, const char* value) {
  const std::unique_ptr<X509_EXTENSION, With<X509_EXTENSION_free>> extension(
      X509V3_EXT_conf_nid(nullptr, nullptr, what, value));
  Check(extension && X509_add_ext(&certificate, extension.get(), -1) == 1);
}

}  // namespace

Certificate Certificate::ForThisMachine() {
  const std::unique_ptr<EVP_PKEY, With<EVP_PKEY_free>> key(EVP_EC_gen("P-256"));
  const std::unique_ptr<X509, With<X509_free>> made(X509_new());
  Check(key && made);
  X509_set_version(made.get(), X509_VERSION_3);
  ASN1_INTEGER_set(X509_get_serialNumber(made.get()), 1);
  X509_gmtime_adj(X509_getm_notBefore(made.get()), -24 * 3600);
  X509_gmtime_adj(X509_getm_notAfter(made.get()), 365 * 24 * 3600);
  X509_set_pubkey(made.get(), key.get());
  X509_NAME* name = X509_get_subject_name(made.get());
  X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("localhost"),
                             -1, -1, 0);
  X509_set_issuer_name(made.get(), name);
  Extend(*made, NID_basic_constraints, "critical,CA:TRUE");
  Extend(*made, NID_subject_alt_name, "DNS:localhost,IP:127.0.0.1");
  Check(X509_sign(made.get(), key.get(), EVP_sha256()) > 0);
  return {Pem([&](BIO* to) { return PEM_write_bio_X509(to, made.get()); }), Pem([&](BIO* to) {
            return PEM_write_bio_PrivateKey(to, key.get(), nullptr, nullptr, 0, nullptr, nullptr);
          })};
}

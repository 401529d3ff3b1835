// A leak is looked for at the very end, when the drivers of the screen have gone: what they kept in their own
// variables would count as lost. So they stay.
#ifdef __SANITIZE_ADDRESS__
extern "C" int dlclose(void*) {
  return 0;
}
#endif

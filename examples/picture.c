#include <kro/kro.h>
int main(void) { int step; void* p = kroiMalloc_8u_C1(10, 10, &step); kroiFree(p); return p == 0; }
